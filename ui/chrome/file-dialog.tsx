import type { ReactNode } from "react";
import type { FileFilter } from "../../common/chrome.ts";
import { Button } from "../kit/button.tsx";
import { Modal, ModalFooter, ModalHeader } from "../kit/modal.tsx";
import { FilterChoice } from "./file-browser.tsx";

/** What stands around the files, whether one is opened or saved. */
export function FileDialog({
  title,
  message,
  filters,
  filter,
  onFilter,
  action,
  onCancel,
  children,
}: {
  title: string;
  message?: string;
  filters: readonly FileFilter[];
  filter: FileFilter | undefined;
  onFilter: (filter: FileFilter | undefined) => void;
  action: { label: string; disabled: boolean; press: () => void };
  onCancel: () => void;
  children: ReactNode;
}) {
  return (
    <Modal label={title} layer="system" backdrop="stays" width={920} height={620} onClose={onCancel}>
      <ModalHeader title={title} subtitle={message} onClose={onCancel} closeTip="Cancel (Esc)" />
      {children}
      <ModalFooter>
        <FilterChoice filters={filters} filter={filter} onChange={onFilter} />
        <Button tone="quiet" onClick={onCancel}>
          Cancel
        </Button>
        <Button tone="gold" disabled={action.disabled} onClick={action.press}>
          {action.label}
        </Button>
      </ModalFooter>
    </Modal>
  );
}
