import { ErrorBox } from "../../kit/panel.tsx";
import { useLookbook } from "./lookbook.ts";

/** What went wrong with the last change of a section, an item (`itemKey`) or a scene's bin. */
export function Problem({ at }: { at: string }) {
  const problem = useLookbook((state) => (state.problem?.at === at ? state.problem.message : null));
  return problem && <ErrorBox message={problem} />;
}
