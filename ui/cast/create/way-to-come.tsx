import { EmptyState } from "../../kit/panel.tsx";
import { CreationScreen } from "./creation-screen.tsx";
import { useCreationPanel } from "./panel.ts";

/** Holds the place of a way to an actor that is still to be built. */
export function WayToCome() {
  const { leave } = useCreationPanel();
  return (
    <CreationScreen title="Create Actor" onClose={leave} look="centred">
      <EmptyState title="Soon" text="This way to an actor is still being built." />
    </CreationScreen>
  );
}
