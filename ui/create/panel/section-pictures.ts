import { useCallback, useEffect, useState } from "react";
import { bridge } from "../../bridge.ts";
import { assetLibrarySections } from "../../pictures/sources.ts";
import { useLookbook } from "../lookbook/lookbook.ts";

export interface SectionPicture {
  name: string;
  path: string;
}

/** The section of the library with this id, if it has one. */
export function librarySection(id: string | null) {
  return assetLibrarySections.find((section) => section.id === id);
}

/** What was saved in the selected section. A section that the library doesn't know changes nothing. */
export function useSectionPictures(activeSection: string | null) {
  const [pictures, setPictures] = useState<readonly SectionPicture[]>([]);
  const folderKey = librarySection(activeSection)?.folderKey;
  const items = useLookbook((state) => folderKey && state.items[folderKey]);

  const read = useCallback(async () => {
    if (!folderKey) return;
    const answer = await bridge()!
      .renderListImages({ section: folderKey })
      .catch(() => null);
    return answer?.images ?? [];
  }, [folderKey]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what the lookbook adds and deletes comes and goes here too.
  useEffect(() => {
    let isLate = false;
    if (activeSection === null) setPictures([]);
    void read().then((images) => images && !isLate && setPictures(images));
    return () => {
      isLate = true;
    };
  }, [activeSection, read, items]);

  return { pictures, readAgain: () => void read().then((images) => images && setPictures(images)) };
}
