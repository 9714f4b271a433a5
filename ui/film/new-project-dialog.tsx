import { useState } from "react";
import { Button } from "../kit/button.tsx";
import { Modal, ModalBody, ModalFooter, ModalHeader } from "../kit/modal.tsx";
import { TextField } from "../kit/text-field.tsx";
import { newProject } from "./film-commands.ts";

export function NewProjectDialog({ onClose }: { onClose: () => void }) {
  const [name, setName] = useState("Untitled Project");

  function create(): void {
    if (!name.trim()) return;
    onClose();
    void newProject(name.trim());
  }

  return (
    <Modal label="New Project" width={420} backdrop="stays" onClose={onClose}>
      <form
        onSubmit={(event) => {
          event.preventDefault();
          create();
        }}
      >
        <ModalHeader title="New Project" />
        <ModalBody>
          <TextField
            aria-label="Name"
            placeholder="Project name"
            autoFocus
            onFocus={(event) => event.target.select()}
            value={name}
            onChange={setName}
          />
        </ModalBody>
        <ModalFooter>
          <Button tone="quiet" onClick={onClose}>
            Cancel
          </Button>
          <Button tone="gold" type="submit">
            Create
          </Button>
        </ModalFooter>
      </form>
    </Modal>
  );
}
