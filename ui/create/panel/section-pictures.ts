import { useEffect, useState } from "react";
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

/** What was saved last in the selected section. A section that the library doesn't know changes nothing. */
export function useSectionPictures(activeSection: string | null): readonly SectionPicture[] {
  const [pictures, setPictures] = useState<readonly SectionPicture[]>([]);
  const section = librarySection(activeSection)?.folderKey;
  const items = useLookbook((state) => section && state.items[section]);

  // biome-ignore lint/correctness/useExhaustiveDependencies: what the lookbook adds and deletes comes and goes here too.
  useEffect(() => {
    if (activeSection === null) setPictures([]);
    if (!section) return;
    let isLate = false;
    void bridge()!
      .renderListImages({ section, all: true })
      .then(
        ({ images }) => images.slice(0, 20),
        () => [],
      )
      .then((newest) => isLate || setPictures(newest));
    return () => {
      isLate = true;
    };
  }, [activeSection, section, items]);

  return pictures;
}
