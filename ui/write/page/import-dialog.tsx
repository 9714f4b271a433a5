import { useState } from "react";
import type { ScreenplayDocument } from "../../../common/screenplay/document.ts";
import type { ScriptAnalysis } from "../../../common/screenplay/import/analysis.ts";
import { importScriptFile } from "../../../common/screenplay/import/script-file.ts";
import { counted } from "../../../common/words.ts";
import { Button } from "../../kit/button.tsx";
import { Badge } from "../../kit/chip.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../../kit/modal.tsx";
import { ErrorBox } from "../../kit/panel.tsx";
import styles from "./import-dialog.module.css";

/** Reads a script that was written elsewhere and shows what is in it before it takes the place of the film's. */
export function ImportScriptDialog({
  onImport,
  onClose,
}: {
  onImport: (screenplay: ScreenplayDocument) => void;
  onClose: () => void;
}) {
  const [script, setScript] = useState<{ doc: ScreenplayDocument; analysis: ScriptAnalysis }>();
  const [isAnalyzing, setAnalyzing] = useState(false);
  const [error, setError] = useState("");

  async function analyze(file: File): Promise<void> {
    setError("");
    setAnalyzing(true);
    try {
      const script = await importScriptFile(file);
      if (script.analysis.elementCount > 0) setScript(script);
      else setError(`${file.name} holds no text.`);
    } catch (error) {
      console.error("Import error:", error);
      setError((error as Error).message || "Failed to import script");
    }
    setAnalyzing(false);
  }

  function choose(): void {
    const input = document.createElement("input");
    input.type = "file";
    input.accept = ".fountain,.fdx,.txt";
    input.onchange = () => input.files?.[0] && analyze(input.files[0]);
    input.click();
  }

  return (
    <Modal label="Import Script" width={script ? 560 : 460} onClose={onClose}>
      <ModalHeader title={script ? "Script Analysis" : "Import Script"} onClose={onClose} />
      {script ? (
        <>
          <ModalBody>
            <Analysis {...script.analysis} />
          </ModalBody>
          <ModalFooter>
            <Button tone="quiet" onClick={onClose}>
              Cancel
            </Button>
            <Button
              tone="gold"
              autoFocus
              onClick={() => {
                // First, so that after a question about the import the page has the keys again.
                onClose();
                onImport(script.doc);
              }}
            >
              Import Script
            </Button>
          </ModalFooter>
        </>
      ) : (
        <ModalBody>
          <div className={styles.choose}>
            <p>
              Import a screenplay from Fountain (.fountain), Final Draft (.fdx), or plain text (.txt) format.
            </p>
            {error && <ErrorBox message={error} />}
            <Button tone="gold" size="large" autoFocus waiting={isAnalyzing} onClick={choose}>
              {isAnalyzing ? "Analyzing..." : "Choose File"}
            </Button>
            <small>Supported formats: .fountain, .fdx, .txt</small>
          </div>
        </ModalBody>
      )}
    </Modal>
  );
}

function Analysis(analysis: ScriptAnalysis) {
  const { elementCount, unmappableCount, topCharacters, locations } = analysis;
  const figures: [string | number, string][] = [
    [analysis.pageCount, "Pages"],
    [`${analysis.estimatedRuntime} min`, "Est. Runtime"],
    [analysis.sceneCount, "Scenes"],
    [analysis.characterCount, "Characters"],
  ];
  return (
    <div className={styles.analysis}>
      <dl className={styles.figures}>
        {figures.map(([figure, name]) => (
          <div key={name}>
            <dd>{figure}</dd>
            <dt>{name}</dt>
          </div>
        ))}
      </dl>
      {unmappableCount > 0 && (
        <p className={styles.warning}>
          {counted(elementCount, "element")} imported — {unmappableCount}{" "}
          {unmappableCount === 1 ? "needs" : "need"} review (kept as General; check formatting after import).
        </p>
      )}
      {topCharacters.length > 0 && (
        <section>
          <h3>Top Characters</h3>
          <ul className={styles.characters}>
            {topCharacters.slice(0, 5).map(({ name, lineCount }) => (
              <li key={name}>
                <span>{name}</span>
                <span>{counted(lineCount, "line")}</span>
              </li>
            ))}
          </ul>
        </section>
      )}
      {locations.length > 0 && (
        <section>
          <h3>Locations</h3>
          <div className={styles.locations}>
            {locations.slice(0, 8).map((location) => (
              <Badge key={location}>{location}</Badge>
            ))}
          </div>
        </section>
      )}
    </div>
  );
}
