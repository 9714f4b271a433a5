import { useReducer } from "react";
import { CreateActorPanel } from "./create/create-actor-panel.tsx";

export function CastMode() {
  const [made, again] = useReducer((made: number) => made + 1, 0);
  return <CreateActorPanel key={made} onDone={again} />;
}
