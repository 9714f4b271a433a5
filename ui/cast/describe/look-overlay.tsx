import { useStore } from "zustand";
import { Button } from "../../kit/button.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import { Spinner } from "../../kit/spinner.tsx";
import { Steps } from "../../kit/steps.tsx";
import { BesideFace, LastButtons } from "../create/beside-face.tsx";
import { CreationScreen } from "../create/creation-screen.tsx";
import { useActorForm, useCreationPanel } from "../create/panel.ts";
import { usePortraitPrices } from "../create/portrait-price.ts";
import { useViewsOf, viewsToOrder } from "../create/views.ts";
import styles from "./describe.module.css";
import { acceptDescribedLook, generateDescribedHeadshot } from "./find-look.ts";

/** Lies over the form until a face is accepted, or until its words are to be changed. */
export function LookOverlay() {
  const { creation } = useCreationPanel();
  const isGenerating = useStore(creation.look, ({ step }) => step === "generating");
  return isGenerating ? <Generating /> : <Result />;
}

function Generating() {
  return (
    <CreationScreen title="🎨 Generating look..." onClose={useClose()} look="centred">
      <Spinner size={40} label="Generating look" />
      <p className={styles.soft}>AI is crafting your actor's appearance</p>
      <Steps
        steps={[
          { label: "Analyzing description", state: "active" },
          { label: "Rendering headshot", state: "waiting" },
          { label: "Finalizing look", state: "waiting" },
        ]}
      />
    </CreationScreen>
  );
}

/** What is being painted comes all the same. */
function useClose(): () => void {
  const { creation } = useCreationPanel();
  return () => creation.look.setState({ step: null });
}

function Result() {
  const { creation } = useCreationPanel();
  const { headshotPath, error } = useStore(creation.look);
  const views = useViewsOf(headshotPath);
  const prices = usePortraitPrices();
  const { name } = useActorForm();
  return (
    <BesideFace
      title={headshotPath ? "Your actor's look" : "No look yet"}
      onClose={useClose()}
      headshotPath={headshotPath}
      trouble={error}
      badge={error ? undefined : "AI Generated"}
      name={name}
    >
      {error ? (
        <>
          {headshotPath && <ErrorBox message={error} />}
          <p>Try adjusting the description and generating again.</p>
        </>
      ) : (
        <p>Accepting will lock this look and generate reference images for all angles.</p>
      )}
      <LastButtons>
        <Button
          size="large"
          icon="refresh"
          data-tip={prices.one}
          onClick={() => void generateDescribedHeadshot(creation)}
        >
          Try Again
        </Button>
        {headshotPath && (
          <Button
            tone="gold"
            size="large"
            icon="check"
            data-tip={prices.some(viewsToOrder(views))}
            onClick={() => acceptDescribedLook(creation)}
          >
            Accept Look
          </Button>
        )}
      </LastButtons>
    </BesideFace>
  );
}
