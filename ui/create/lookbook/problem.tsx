import { ErrorBox } from "../../kit/panel.tsx";
import { useLookbook } from "./lookbook.ts";

/** What went wrong with the last change of a section, an item (`itemKey`) or a scene's bin. */
export function Problem({ at }: { at: string }) {
  const problem = useLookbook((state) => (state.problem?.at === at ? state.problem.message : null));
  if (!problem) return null;
  return <ErrorBox message={problem} onDismiss={() => useLookbook.setState({ problem: null })} />;
}
