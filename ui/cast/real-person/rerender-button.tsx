import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { useCreationPanel } from "../create/panel.ts";
import { usePortraitPrices } from "../create/portrait-price.ts";
import { rerenderAllWithDescription } from "./test-shoot.ts";
import styles from "./wizard.module.css";

/** Takes every shot again with the texts as they read now. */
export function RerenderButton({ label }: { label: string }) {
  const { creation } = useCreationPanel();
  const { isRendering, status, shootError } = useStore(creation.person);
  const prices = usePortraitPrices();
  return (
    <>
      {shootError && <ErrorBox message={shootError} />}
      <div className={styles.buttons}>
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
