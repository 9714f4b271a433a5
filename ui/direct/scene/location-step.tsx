import { sceneKey } from "../../../common/continuity.ts";
import type { PictureSlot } from "../../../common/direct/picture-slot.ts";
import { locationOfScene, type PlaceToFilm, placeInWords } from "../../../common/direct/scene-place.ts";
import { Checkbox } from "../../kit/checkbox.tsx";
import { Section } from "../../kit/section.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useProductionStore } from "../../stores/production.ts";
import { useProjectStore } from "../../stores/project.ts";
import { useLocationRenders } from "./earlier-pictures.ts";
import { renderLocationImage } from "./paint.ts";
import { clearLocationImage, describePlace, setLocationImage, switchLocationImage } from "./scene-changes.ts";
import { SceneSlot, SlotInHead } from "./scene-slot.tsx";
import { type PictureStepProps, usePictureOver } from "./step.ts";

/** Where the scene plays: the picture that its next take will have, whoever found it. */
export function LocationStep({ sceneNumber, place, ...fold }: PictureStepProps & { place?: PlaceToFilm }) {
  const key = sceneKey(sceneNumber);
  const picture = place?.picture ?? null;
  const renders = useLocationRenders(sceneNumber, picture);
  const slot: PictureSlot = { sceneNumber, shows: "location" };
  const isUsed = useProjectStore((state) => !state.sceneContinuity[key]?.skipLocationImage);
  const take = (path: string) => setLocationImage(sceneNumber, path, picture);
  return (
    <Section
      lead="STEP 1"
      title="Location"
      chosen={<SlotInHead slot={slot} picture={picture} />}
      isComplete={picture !== null}
      zone={usePictureOver(fold, { slot, take })}
      {...fold}
    >
      <SceneSlot
        slot={slot}
        label="Location"
        isTitled
        imagePath={picture}
        previousRenders={renders}
        busyLabel="Generating location…"
        onRenderAgain={() => renderLocationImage(sceneNumber)}
        onClear={() => clearLocationImage(sceneNumber, picture)}
        onPicture={take}
      />
      <PlaceInWords sceneNumber={sceneNumber} />
      {/* After the description was rendered, the takes go by that picture. */}
      <Checkbox
        checked={isUsed || picture !== null}
        onChange={(use) => switchLocationImage(sceneNumber, use, picture)}
      >
        Use image for reference (off = render from description)
      </Checkbox>
    </Section>
  );
}

/** Every letter is kept: a studio that quits takes the box away without leaving it. */
function PlaceInWords({ sceneNumber }: { sceneNumber: number }) {
  const location = useLocation(sceneNumber);
  const words = useProjectStore((state) =>
    placeInWords(state.sceneContinuity[sceneKey(sceneNumber)], location),
  );
  return (
    <TextArea
      aria-label="The location in words"
      rows={2}
      placeholder="Describe the location… AI reads your script too."
      value={words}
      onChange={(text) => describePlace(sceneNumber, text)}
      onBlur={() => words !== words.trim() && describePlace(sceneNumber, words.trim())}
    />
  );
}

function useLocation(sceneNumber: number) {
  return useProductionStore(({ scenes, locations }) =>
    locationOfScene(
      locations,
      scenes.find(({ number }) => number === sceneNumber),
    ),
  );
}
