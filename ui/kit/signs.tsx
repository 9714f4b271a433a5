import { Children, type ReactNode } from "react";
import { Icon, type IconName } from "./icon.tsx";
import styles from "./signs.module.css";

/** At the size of a text, the font's masks, dice and cameras are blots beside the icons. */
const icons: [signs: string, icon: IconName, full?: boolean][] = [
  ["⭐★", "star"],
  ["🌟", "star", true],
  ["✨✦", "sparkle"],
  ["✓✅", "check"],
  ["✗", "close"],
  ["⚠🚧", "warning"],
  ["✏✍", "edit"],
  ["🎙", "microphone"],
  ["🎵", "music"],
  ["🔊", "speaker"],
  ["🔇", "speaker-off"],
  ["🎲", "dice"],
  ["💎", "diamond"],
  ["👤", "user"],
  ["🔗", "link"],
  ["🔒", "lock"],
  ["🔍", "search"],
  ["📥", "download"],
  ["🖼", "image"],
  ["💡", "info"],
  ["🎬", "clapper"],
  ["🎥📽📹🎞", "film"],
  ["📷📸", "camera"],
  ["🎭", "masks"],
  ["⚡", "bolt"],
  ["📋", "clipboard"],
  ["🌍🌐", "globe"],
  ["🎛", "sliders"],
  ["📍📌", "pin"],
  ["🔖", "bookmark"],
  ["☐", "box"],
];

const known = new Map(icons.flatMap(([signs, ...icon]) => [...signs].map((sign) => [sign, icon] as const)));
const pattern = new RegExp(`((?:${[...known.keys()].join("|")})\\uFE0F?)`, "u");

/** Draws the signs in a text as icons. In the page the text keeps them. */
export function Signs({ children }: { children: ReactNode }) {
  return Children.map(children, (child) =>
    typeof child === "string" && pattern.test(child) ? child.split(pattern).map(drawn) : child,
  );
}

function drawn(part: string, i: number): ReactNode {
  const [name, full] = known.get([...part][0] ?? "") ?? [];
  if (i % 2 === 0 || !name) return part;
  return (
    <span key={i} className={styles.sign}>
      <Icon name={name} full={full} />
      <i>{part}</i>
    </span>
  );
}
