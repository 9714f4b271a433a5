import { useEffect, useState } from "react";
import { messageOf } from "../../common/result.ts";
import { bridge } from "../bridge.ts";
import { Button } from "../kit/button.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../kit/modal.tsx";
import { Spinner } from "../kit/spinner.tsx";
import styles from "./direct.module.css";

/** All that the studio knows of the film, as plain text. */
export function ProjectBible({ onClose }: { onClose: () => void }) {
  const [text, setText] = useState<string>();
  useEffect(() => {
    let isOpen = true;
    void compile().then((compiled) => isOpen && setText(compiled));
    return () => {
      isOpen = false;
    };
  }, []);
  return (
    <Modal label="Project State Bible" width={760} height="80%" backdrop="stays" onClose={onClose}>
      <ModalHeader title="📋 Project State Bible" onClose={onClose}>
        {text && (
          <Button size="small" icon="copy" onClick={() => void navigator.clipboard.writeText(text)}>
            Copy
          </Button>
        )}
      </ModalHeader>
      <ModalBody>
        {text === undefined ? (
          <p>
            <Spinner size={14} /> Compiling project data…
          </p>
        ) : (
          <pre className={styles.bible}>{text}</pre>
        )}
      </ModalBody>
      <ModalFooter>
        <Button onClick={onClose}>Close</Button>
      </ModalFooter>
    </Modal>
  );
}

async function compile(): Promise<string> {
  try {
    const answer = await bridge()?.generateProjectBible();
    if (answer?.success && answer.bibleText) return answer.bibleText;
    return `Error: ${(answer && "error" in answer && answer.error) || "Failed to generate bible"}`;
  } catch (error) {
    return `Error: ${messageOf(error)}`;
  }
}
