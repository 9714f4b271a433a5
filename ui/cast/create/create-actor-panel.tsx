import { type ReactNode, useEffect, useReducer, useState } from "react";
import { useStore } from "zustand";
import { useCastStore } from "../../stores/cast.ts";
import { projectToken } from "../../stores/film.ts";
import { useProjectStore } from "../../stores/project.ts";
import { ActorBuilder } from "../builder/actor-builder.tsx";
import { DescribeActorScreen } from "../describe/describe-actor-screen.tsx";
import { RandomActorProgress } from "../random/random-actor-progress.tsx";
import { cancelRandomRun } from "../random/random-run.ts";
import { RealPersonWizard } from "../real-person/real-person-wizard.tsx";
import { type CreationMethod, creationAt, endCreation, restCreation } from "./creation.ts";
import { CreationMethodChooser } from "./method-chooser.tsx";
import { type CreationPanel, PanelContext } from "./panel.ts";

export interface CreateActorPanelProps {
  /** The panel is finished or given up: take it away. */
  onDone?: () => void;
  /** Opens on this way of making an actor, without the other three. */
  initialMethod?: CreationMethod;
  /** Takes the place of `onDone` for a random actor and a built one. */
  onActorCreated?: (actorId: string) => void;
  /** Tells of a new actor as soon as they are in the library, however the panel is closed later. */
  onStored?: (actorId: string) => void;
  /** Changes this actor instead of making one. */
  editActorId?: string;
  /** The role that the actor is made for: it has an unfinished actor of its own. */
  role?: string;
}

/** Every way to an actor with a face and a voice. Closed in the middle, it opens again as it was. */
export function CreateActorPanel(props: CreateActorPanelProps) {
  const { editActorId, role } = props;
  // A host that leaves the panel where it is gets an empty one after each end.
  const [round, startAnew] = useReducer((round: number) => round + 1, 0);
  const placeIn = (film: string | null | undefined) =>
    editActorId ? `actor ${editActorId}` : role ? `role ${film} ${role}` : "board";
  const place = placeIn(projectToken());
  const keptAs = placeIn(useProjectStore.getState().currentProject?.path);
  return <OpenPanel key={`${place} ${round}`} place={place} keptAs={keptAs} onEnd={startAnew} {...props} />;
}

const screens: Record<CreationMethod, () => ReactNode> = {
  "real-person": RealPersonWizard,
  describe: DescribeActorScreen,
  "ai-generate": ActorBuilder,
  random: RandomActorProgress,
};

function OpenPanel({
  place,
  keptAs,
  onEnd,
  onDone,
  initialMethod,
  onActorCreated,
  onStored,
  editActorId,
}: CreateActorPanelProps & { place: string; keptAs: string; onEnd: () => void }) {
  const [creation] = useState(() => creationAt(place, { method: initialMethod, editActorId, keptAs }));
  useEffect(
    () => () => {
      // A look into another room stops nobody.
      if (useProjectStore.getState().appMode === "cast") cancelRandomRun(creation);
      restCreation(creation);
    },
    [creation],
  );
  const method = useStore(creation.screen, (screen) => screen.method);

  const end = (tellHost = onDone) => {
    endCreation(creation);
    onEnd();
    tellHost?.();
  };
  const panel: CreationPanel = {
    creation,
    hasChooser: !initialMethod,
    choose: (method) => creation.screen.setState({ method }),
    leave() {
      if (initialMethod) end();
      else if (creation.screen.getState().storedActorId) end(() => {});
      else {
        creation.screen.setState({ method: null });
        creation.person.setState({ step: 1 });
      }
    },
    stored(actorId) {
      creation.screen.setState({ storedActorId: actorId });
      onStored?.(actorId);
    },
    finish: (actorId) => end(actorId && onActorCreated ? () => onActorCreated(actorId) : onDone),
    cancel() {
      useCastStore.getState().cancelCreating();
      end();
    },
  };
  const Screen = method ? screens[method] : CreationMethodChooser;
  return (
    <PanelContext value={panel}>
      <Screen />
    </PanelContext>
  );
}
