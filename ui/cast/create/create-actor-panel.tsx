import { type ReactNode, useEffect, useReducer, useState } from "react";
import { useAuthStore } from "../../stores/auth.ts";
import { useCastStore } from "../../stores/cast.ts";
import { useProjectStore } from "../../stores/project.ts";
import { ActorBuilder } from "../builder/actor-builder.tsx";
import { DescribeActorScreen } from "../describe/describe-actor-screen.tsx";
import { RandomActorProgress } from "../random/random-actor-progress.tsx";
import { cancelRandomRun } from "../random/random-run.ts";
import { RealPersonWizard } from "../real-person/real-person-wizard.tsx";
import { type CreationMethod, creationAt, creationsAt, endCreation, restCreation } from "./creation.ts";
import { CreationMethodChooser } from "./method-chooser.tsx";
import { type CreationPanel, PanelContext } from "./panel.ts";
import { placeOfRole } from "./place.ts";
import {
  askWhetherToEnd,
  beginWithOtherWords,
  endWithOtherWords,
  holdsMoreThanWords,
  workingName,
} from "./unfinished-work.ts";

export interface CreateActorPanelProps {
  /** The panel is finished or left: take it away. */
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
  // A host that leaves the panel where it is gets the four ways after each end.
  const [round, startAnew] = useReducer((round: number) => round + 1, 0);
  const place = editActorId ? `actor ${editActorId}` : role ? placeOfRole(role) : "board";
  return <OpenPanel key={`${place} ${round}`} place={place} onEnd={startAnew} {...props} />;
}

type PlacedPanelProps = CreateActorPanelProps & { place: string; onEnd: () => void };

function OpenPanel(props: PlacedPanelProps) {
  const { place, onDone } = props;
  const onlyWay = props.editActorId ? "describe" : props.initialMethod;
  const [method, setMethod] = useState(
    () => onlyWay ?? creationsAt(place).find(({ screen }) => screen.getState().isOpen)?.method,
  );
  if (method) {
    const toChooser = onlyWay ? undefined : () => setMethod(undefined);
    return <Way key={method} method={method} toChooser={toChooser} {...props} />;
  }
  function choose(method: CreationMethod): void {
    const creation = creationAt(place, { method });
    beginWithOtherWords(creation);
    creation.screen.setState({ isOpen: true });
    setMethod(method);
  }
  async function cancel(): Promise<void> {
    const unfinished = creationsAt(place);
    const decision = await askWhetherToEnd(unfinished);
    if (!decision) return;
    if (decision === "end") unfinished.forEach(endCreation);
    useCastStore.getState().cancelCreating();
    onDone?.();
  }
  const waiting = new Map(
    creationsAt(place)
      .filter(holdsMoreThanWords)
      .map((creation) => [creation.method, workingName(creation) || "your actor"]),
  );
  return <CreationMethodChooser waiting={waiting} onChoose={choose} onCancel={() => void cancel()} />;
}

const screens: Record<CreationMethod, () => ReactNode> = {
  "real-person": RealPersonWizard,
  describe: DescribeActorScreen,
  "ai-generate": ActorBuilder,
  random: RandomActorProgress,
};

function Way({
  place,
  method,
  toChooser,
  onEnd,
  onDone,
  onActorCreated,
  onStored,
  editActorId,
}: PlacedPanelProps & { method: CreationMethod; toChooser?: () => void }) {
  const [creation] = useState(() => creationAt(place, { method, editActorId }));
  useEffect(
    () => () => {
      // Only who closes the panel gives the random actor up, not who looks into another room or signs out.
      const isHere = useProjectStore.getState().appMode === "cast" && useAuthStore.getState().session;
      if (isHere) cancelRandomRun(creation);
      restCreation(creation);
      if (creation.screen.getState().storedActorId) endWithOtherWords(creation);
    },
    [creation],
  );

  const end = (tellHost = onDone) => {
    endWithOtherWords(creation);
    onEnd();
    tellHost?.();
  };
  const panel: CreationPanel = {
    creation,
    hasChooser: Boolean(toChooser),
    leave() {
      if (creation.screen.getState().storedActorId) return end(toChooser ? () => {} : onDone);
      creation.screen.setState({ isOpen: false });
      creation.person.setState({ step: 1 });
      if (toChooser) toChooser();
      else onDone?.();
    },
    async giveUp() {
      const decision = await askWhetherToEnd([creation]);
      if (!decision) return;
      if (decision === "end") endCreation(creation);
      onEnd();
      onDone?.();
    },
    stored(actorId) {
      creation.screen.setState({ storedActorId: actorId });
      onStored?.(actorId);
    },
    finish: (actorId) => end(actorId && onActorCreated ? () => onActorCreated(actorId) : onDone),
  };
  const Screen = screens[method];
  return (
    <PanelContext value={panel}>
      <Screen />
    </PanelContext>
  );
}
