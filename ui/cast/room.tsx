import { useRef, useState } from "react";
import { CreateActorPanel } from "./create/create-actor-panel.tsx";
import { ActorProfile } from "./profile/actor-profile.tsx";

/** Actors are made here, and shown when they are there. */
export function CastMode() {
  const [actorId, setActorId] = useState<string | null>(null);
  const made = useRef<string | null>(null);
  const show = (actorId: string | null) => {
    made.current = null;
    setActorId(actorId);
  };
  if (actorId) return <ActorProfile actorId={actorId} onBack={() => show(null)} onWatchAudition={() => {}} />;
  return (
    <CreateActorPanel
      onActorCreated={show}
      onStored={(actorId) => {
        made.current = actorId;
      }}
      onDone={() => show(made.current)}
    />
  );
}
