import { placeOfPicture } from "../../../common/direct/picture-slot.ts";
import { dollars, picturesCost } from "../../../common/prices.ts";
import { useFailureUntilLeft } from "../../film/orders.ts";
import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { Picture } from "../../kit/picture.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { TextArea } from "../../kit/text-field.tsx";
import { useMarkup } from "../../stores/markup.ts";
import { orderPicture, usePictureOrder } from "../picture-orders.ts";
import { styleOf } from "../scene/paint.ts";
import styles from "./continuity.module.css";
import type { ContinuityCharacterRow } from "./rows.ts";

/** What somebody wears in the scene, and a picture of it from head to toe. */
export function CharacterCard({
  row,
  sceneNumber,
  location,
  onWardrobe,
  onAccept,
}: {
  row: ContinuityCharacterRow;
  sceneNumber: number;
  location: string;
  onWardrobe: (text: string) => void;
  onAccept: (path: string) => void;
}) {
  const { characterId, characterName, actorId, actorName, headshotPath, bodyShot, approved } = row;
  const { wardrobeDescription, physicalDescription } = row;
  const slot = { sceneNumber, shows: "body shot", characterId, actorId } as const;
  const { isPainting, error } = usePictureOrder(slot);
  useFailureUntilLeft("picture", placeOfPicture(slot));

  function generateContinuityBodyShot(): void {
    void orderPicture(slot, "continuityGenerateBodyShot", {
      ...{ sceneNumber, actorId, actorName, characterName, headshotPath },
      ...{ physicalDescription, wardrobeDescription, locationDescription: location },
      look: styleOf(sceneNumber).look,
    });
  }
  return (
    <section className={styles.card} aria-label={characterName}>
      <header>
        {headshotPath && <Picture path={headshotPath} alt="" />}
        <div>
          <b>{characterName}</b>
          <small>{actorName}</small>
        </div>
        {approved && !isPainting && <Badge colour="var(--green)">Approved</Badge>}
      </header>
      <TextArea
        label="Wardrobe"
        rows={2}
        value={wardrobeDescription}
        onChange={onWardrobe}
        placeholder="Grey hoodie, dark jeans, scuffed work boots. No helmet."
      />
      {isPainting ? (
        <p className={styles.painting} role="status">
          <Spinner size={20} /> Generating full-body character shot…
        </p>
      ) : (
        bodyShot && <Picture path={bodyShot} alt="Character body shot" className={styles.shot} />
      )}
      {error && <ErrorBox message={error} />}
      <div className={styles.buttons}>
        <Button
          size="small"
          disabled={isPainting}
          data-tip={dollars(picturesCost(1, useMarkup()))}
          onClick={generateContinuityBodyShot}
        >
          {bodyShot ? "Try Again" : "Generate Character Shot"}
        </Button>
        {bodyShot && !approved && !isPainting && (
          <Button size="small" icon="check" onClick={() => onAccept(bodyShot)}>
            Accept
          </Button>
        )}
      </div>
    </section>
  );
}
