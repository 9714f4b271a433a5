import { useCallback, useEffect, useState } from "react";
import type { ChromeMessages, ChromePushes, MenuItemData } from "../../common/chrome.ts";
import { Menu } from "../kit/menu.tsx";
import { MessageBox } from "../kit/message-box.tsx";
import { ApplicationMenu } from "./application-menu.tsx";
import type { DesktopLine } from "./desktop.ts";
import { edit, replaceWord, underPointer } from "./editing.ts";
import { keysAlone, pressOnPage } from "./keys-on-page.ts";
import { menuLines } from "./menu-lines.ts";
import { OpenDialog } from "./open-dialog.tsx";
import { SaveDialog } from "./save-dialog.tsx";

type Dialog =
  | ({ kind: "open" } & ChromePushes["chrome:show-open-dialog"])
  | ({ kind: "save" } & ChromePushes["chrome:show-save-dialog"])
  | ({ kind: "message" } & ChromePushes["chrome:show-message-box"]);

/** Draws what the desktop layer asks for: the program's menu, context menus, message boxes and file dialogs. */
export function Chrome({ desktop }: { desktop: DesktopLine }) {
  const [menu, setMenu] = useState<MenuItemData[]>([]);
  const [contextMenu, setContextMenu] = useState<ChromePushes["chrome:show-context-menu"]>();
  const [dialogs, setDialogs] = useState<Dialog[]>([]);

  useEffect(() => {
    const open = (dialog: Dialog) => {
      // To the studio it is as if another window had come forward: what is unsaved is saved now.
      window.dispatchEvent(new Event("blur"));
      setDialogs((others) => [...others, dialog]);
    };
    const stops = [
      desktop.listen("chrome:application-menu", setMenu),
      desktop.listen("chrome:show-open-dialog", (dialog) => open({ kind: "open", ...dialog })),
      desktop.listen("chrome:show-save-dialog", (dialog) => open({ kind: "save", ...dialog })),
      desktop.listen("chrome:show-message-box", (dialog) => open({ kind: "message", ...dialog })),
      desktop.listen("chrome:show-context-menu", setContextMenu),
      desktop.listen("chrome:edit", ({ role }) => void edit(role)),
      desktop.listen("chrome:replace-word", ({ word }) => replaceWord(word)),
      tellFocus(desktop),
    ];
    const onContextMenu = (event: MouseEvent) => {
      if (event.defaultPrevented) return;
      event.preventDefault();
      desktop.tell("chrome:context-menu", underPointer(event));
    };
    window.addEventListener("contextmenu", onContextMenu);
    desktop.ask("chrome:hello").catch((error) => console.error("[chrome]", error));
    return () => {
      window.removeEventListener("contextmenu", onContextMenu);
      for (const stop of stops) stop();
    };
  }, [desktop]);

  const choose = useCallback(
    (item: MenuItemData) => {
      const keys = keysAlone(item);
      if (keys) pressOnPage(keys);
      else if (item.id) desktop.tell("chrome:menu-item", { id: item.id });
      else if (item.role && !edit(item.role)) desktop.tell("chrome:role", { role: item.role });
    },
    [desktop],
  );

  function answer(reply: ChromeMessages["chrome:answer"]): void {
    setDialogs((open) => open.filter((dialog) => dialog.id !== reply.id));
    desktop.tell("chrome:answer", reply);
  }

  return (
    <>
      <ApplicationMenu menu={menu} choose={choose} />
      {contextMenu && (
        <Menu
          label="Context menu"
          lines={menuLines(contextMenu.menu, "", choose)}
          at={contextMenu}
          onClose={() => setContextMenu(undefined)}
        />
      )}
      {dialogs.map((dialog) => (
        <DialogOf key={dialog.id} dialog={dialog} desktop={desktop} onAnswer={answer} />
      ))}
    </>
  );
}

function DialogOf({
  dialog,
  desktop,
  onAnswer,
}: {
  dialog: Dialog;
  desktop: DesktopLine;
  onAnswer: (answer: ChromeMessages["chrome:answer"]) => void;
}) {
  const { id, kind } = dialog;
  if (kind === "open") {
    return (
      <OpenDialog {...dialog} desktop={desktop} onAnswer={(filePaths) => onAnswer({ id, kind, filePaths })} />
    );
  }
  if (kind === "save") {
    return (
      <SaveDialog {...dialog} desktop={desktop} onAnswer={(filePath) => onAnswer({ id, kind, filePath })} />
    );
  }
  return <MessageBox options={dialog.options} onAnswer={(response) => onAnswer({ id, kind, response })} />;
}

/** Menu commands go to the window that the user works in. Tells until the answer is called. */
function tellFocus(desktop: DesktopLine): () => void {
  const tell = () => desktop.tell("chrome:focus", document.hasFocus());
  const tellSoon = () => setTimeout(tell);
  window.addEventListener("focus", tell);
  window.addEventListener("blur", tellSoon);
  tell();
  return () => {
    window.removeEventListener("focus", tell);
    window.removeEventListener("blur", tellSoon);
  };
}
