import { CreateActorPanel } from "./create/create-actor-panel.tsx";

export const CastMode = () => <CreateActorPanel />;
