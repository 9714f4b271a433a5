import type { CDPSession } from "puppeteer-core";

/** Where the files lie that the page put into `window.filesToLocate`: only the debugging protocol tells. Those that
 *  are no files of the disk, such as a picture dragged out of another window, are left out. */
export async function locateFiles(session: CDPSession, request: number): Promise<string[]> {
  const expression = `window.filesToLocate?.get(${Number(request)}) ?? []`;
  const { result: list } = await session.send("Runtime.evaluate", { expression });
  try {
    const { result: items } = await session.send("Runtime.getProperties", {
      objectId: list.objectId!,
      ownProperties: true,
    });
    const files = items.filter((item) => /^\d+$/.test(item.name) && item.value?.objectId);
    const paths = await Promise.all(
      files.map(async (file) => {
        const objectId = file.value!.objectId!;
        return session.send("DOM.getFileInfo", { objectId }).then(
          ({ path }) => path,
          () => "",
        );
      }),
    );
    return paths.filter(Boolean);
  } finally {
    session.send("Runtime.releaseObject", { objectId: list.objectId! }).catch(() => {});
  }
}
