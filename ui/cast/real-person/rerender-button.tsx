/*
 * Shows the error of the last shoot and up to two buttons, one for the shots the actor lacks and
 * one for taking all the usual ones again. Both only start the work. Progress, errors and new
 * images come back through the person store, which this component watches.
 */
import { useStore } from "zustand";
import { counted } from "../../../common/words.ts";
import { Button } from "../../kit/button.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { usePortraitPrices } from "../create/portrait-price.ts";
import { missingShots, renderAllShots, rerenderAllWithDescription } from "./test-shoot.ts";
import styles from "./wizard.module.css";

/** Takes every shot again with the texts as they read now, or only those that are missing. */
export function RerenderButton({ label }: { label: string }) {
  const { creation } = useCreationPanel();
  const { actor, isRendering, status, shootError } = useStore(creation.person);
  // Without an actor all four usual shots count as missing. At zero the first button isn't drawn.
  const missing = missingShots(actor).length;
  const prices = usePortraitPrices();
  return (
    <>
      {shootError && <ErrorBox message={shootError} />}
      <div className={styles.buttons}>
        {missing > 0 && (
          <Button
            icon="camera"
            disabled={isRendering}
            data-tip={prices.some(missing)}
            onClick={() => void renderAllShots(creation)}
          >
            {`Take ${counted(missing, "missing shot")}`}
          </Button>
        )}
        <Button
          icon={status ? "check" : "sparkle"}
          waiting={isRendering}
          data-tip={prices.allShots}
          onClick={() => void rerenderAllWithDescription(creation)}
        >
          {status ?? (isRendering ? "Re-rendering..." : label)}
        </Button>
      </div>
    </>
  );
}
