/** Whether a remark says first that its speaker is heard and not seen: "(V.O.)", "o.s.", "off-screen", "V.O. ON PHONE", and
 *  its like in scripts of other languages. Who speaks "to Ida, O.S." is seen. */
export function isVoiceOver(remark: string): boolean {
  const [first = ""] = inCapitals(remark).split(",");
  return heardOnly.has(first.replaceAll(".", "")) || /^(?:V\.O\.|O\.[SVC]\.|FILTERED|PRELAP)/.test(first);
}

/** Some keyboards write wide letters: "（Ｎ）". */
function inCapitals(remark: string): string {
  return remark
    .normalize("NFKC")
    .toUpperCase()
    .replaceAll(/CONT['’]?D|[()[\]:\s/-]/g, "");
}

/** In the languages that most scripts are written in. */
const heardOnly = new Set(
  [
    "vo, os, ov, oc, voice-over, off, off-screen, off-camera",
    "voix off, hors champ, en off, voz en off, fuera de campo, em off, voz em off, fora de campo",
    "fc, vfc, fuori campo, voce fuori campo, aus dem off, im off, utanför bild, dış ses",
    "z offu, poza kadrem, mimo obraz, зк, за кадром, голос за кадром, εκτός κάδρου",
    "画外音, 畫外音, 旁白, 声, の声, オフ, ngoài hình",
    // On Korean and Japanese pages "effect" and "narration".
    "e, n, na, 소리, 목소리",
  ].flatMap((remarks) => remarks.split(", ").map(inCapitals)),
);
