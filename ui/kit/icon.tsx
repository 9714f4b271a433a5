/** Drawn in a 16 × 16 box with a line of 1.5. */
const paths = {
  "arrow-left": "M13 8H3m4-4L3 8l4 4",
  "arrow-right": "M3 8h10M9 4l4 4-4 4",
  "arrow-up": "M8 13V3M4 7l4-4 4 4",
  blade: "M5.2 2.3h5.6v7.6L5.2 13.7zM8 5.1h.01",
  bolt: "M9 1.8 3.5 9H8l-1 5.2L12.5 7H8z",
  bookmark: "M4.5 2h7v12L8 11l-3.5 3z",
  box: "M3 3h10v10H3z",
  camera: "M2 5.5h2.8L6 3.5h4l1.2 2H14v7H2zM8 11a2.2 2.2 0 1 0 0-4.4A2.2 2.2 0 0 0 8 11",
  check: "m3 8.5 3.2 3.2L13 5",
  "chevron-down": "m4 6 4 4 4-4",
  "chevron-left": "M10 4 6 8l4 4",
  "chevron-right": "m6 4 4 4-4 4",
  "chevron-up": "m4 10 4-4 4 4",
  clapper: "M2 7h12v6.5H2zM2 7l-.5-2.6L13 2l.5 2.6zM5.2 3.6l1.5 2.3M9 2.8l1.5 2.3",
  clipboard: "M5.5 3h-2v11h9V3h-2M5.5 1.8h5v2.7h-5zM6 8h4m-4 3h4",
  clock: "M8 14A6 6 0 1 0 8 2a6 6 0 0 0 0 12M8 4.8V8l2.2 1.6",
  close: "m4 4 8 8m0-8-8 8",
  copy: "M6 6h7.5v7.5H6zM3.8 10H2.5V2.5H10v1.3",
  crop: "M4.5 1.5v10h10M1.5 4.5h10v10",
  diamond: "m8 3 5 5-5 5-5-5z",
  dice: "M2.5 2.5h11v11h-11zM5.5 5.5h.01m4.99 0h.01M8 8h.01M5.5 10.5h.01m4.99 0h.01",
  disk: "M1.8 9.5h12.4v4H1.8zL4 3h8l2.2 6.5M11.5 11.5h.01",
  dissolve: "M2.5 8h11M5 5.5 2.5 8 5 10.5m6-5L13.5 8 11 10.5",
  download: "M8 2.5v7.5m-3-3 3 3 3-3M2.5 13.5h11",
  drag: "M8 2.5v9m-3.2-3 3.2 3.2 3.2-3.2M3.5 13.8h9",
  edit: "m10.5 3 2.5 2.5L5.5 13H3v-2.5z",
  expand: "M9.5 2.5h4v4m0-4-4.5 4.5m-2.5 6.5h-4v-4m0 4L7 9",
  eye: "M1.5 8S4 3.8 8 3.8 14.5 8 14.5 8 12 12.2 8 12.2 1.5 8 1.5 8M8 9.8a1.8 1.8 0 1 0 0-3.6 1.8 1.8 0 0 0 0 3.6",
  "eye-off":
    "M6.4 4a6.6 6.6 0 0 1 1.6-.2c4 0 6.5 4.2 6.5 4.2a12 12 0 0 1-2 2.4M4.3 5A11.6 11.6 0 0 0 1.5 8S4 12.2 8 12.2a6.4 6.4 0 0 0 2.7-.6M2.5 2.5l11 11",
  file: "M9.5 1.8H3.8v12.4h8.4V4.5zv2.7h2.7",
  film: "M2 3h12v10H2zM5 3v10m6-10v10M2 6.3h3m-3 3.4h3m6-3.4h3m-3 3.4h3",
  fit: "M2.5 2.5h11v11h-11zM8 2.5v11M2.5 8h11",
  folder: "M1.8 12.8V3.5h4.4l1.5 2h6.5v7.3z",
  "folder-plus": "M1.8 12.8V3.5h4.4l1.5 2h6.5v7.3zM8 7.3v3.6M6.2 9.1h3.6",
  forward: "M8 3.8v8.4L13.5 8zM2.5 3.8v8.4L8 8z",
  "frame-back": "M11.5 3.5v9L5.5 8zM3.5 3.5v9",
  "frame-on": "M4.5 3.5v9l6-4.5zM12.5 3.5v9",
  gear: "M8 10.2a2.2 2.2 0 1 0 0-4.4 2.2 2.2 0 0 0 0 4.4M8 1.8v2m0 8.4v2M1.8 8h2m8.4 0h2M3.6 3.6 5 5m6 6 1.4 1.4m0-8.8L11 5m-6 6-1.4 1.4",
  globe: "M8 14A6 6 0 1 0 8 2a6 6 0 0 0 0 12M2 8h12M8 2c3.4 3.4 3.4 8.6 0 12M8 2c-3.4 3.4-3.4 8.6 0 12",
  grip: "M6 4h.01M10 4h.01M6 8h.01M10 8h.01M6 12h.01M10 12h.01",
  heart: "M8 13.2S2 9.8 2 5.9A3 3 0 0 1 8 4.6a3 3 0 0 1 6 1.3c0 3.9-6 7.3-6 7.3",
  home: "M2.5 7.5 8 2.8l5.5 4.7M4 6.5v6.8h8V6.5",
  image: "M2 3h12v10H2zm0 7.8 3.5-3.3 3 2.8 2-1.8L14 11M10.8 6h.01",
  info: "M8 14A6 6 0 1 0 8 2a6 6 0 0 0 0 12M8 7.5v3.3M8 5.2h.01",
  link: "M7 9a2.6 2.6 0 0 0 3.8.2l2-2a2.6 2.6 0 0 0-3.7-3.7L8 4.6M9 7a2.6 2.6 0 0 0-3.8-.2l-2 2a2.6 2.6 0 0 0 3.7 3.7L8 11.4",
  lock: "M3.5 7.3h9v6.2h-9zM5.5 7.3V5a2.5 2.5 0 0 1 5 0v2.3",
  magnet: "M3.5 2.5v5.2a4.5 4.5 0 0 0 9 0V2.5H9.7v5.2a1.7 1.7 0 0 1-3.4 0V2.5zM3.5 5.2h2.8m3.4 0h2.8",
  mail: "M2 3.5h12v9H2zm0 .8 6 4.7 6-4.7",
  man: "M8 8a2.8 2.8 0 1 0 0-5.6A2.8 2.8 0 0 0 8 8M5.6 4.2h4.8M6 3.4h4m-7.5 10.4a5.5 5.5 0 0 1 11 0",
  masks:
    "M2 3h7v4.5a3.5 3.5 0 0 1-7 0zM4.2 5.6h.01M6.8 5.6h.01M4.2 8.2c.7.6 1.9.6 2.6 0M10.5 5H14v4.5a3.5 3.5 0 0 1-6 2.4M12 7.6h.01M10.8 11c.5-.5 1.2-.6 1.8-.3",
  menu: "M2.5 4.5h11M2.5 8h11m-11 3.5h11",
  microphone:
    "M8 9.8a2.2 2.2 0 0 0 2.2-2.2V4a2.2 2.2 0 0 0-4.4 0v3.6A2.2 2.2 0 0 0 8 9.8M3.5 7.5a4.5 4.5 0 0 0 9 0M8 12v2.2",
  minus: "M3 8h10",
  more: "M3.5 8h.01M8 8h.01M12.5 8h.01",
  music:
    "M6 12V3.5l7.5-1.2v8.5M6 12a1.9 1.9 0 1 1-3.8 0A1.9 1.9 0 0 1 6 12m7.5-1.2a1.9 1.9 0 1 1-3.8 0 1.9 1.9 0 0 1 3.8 0",
  pause: "M5.2 3.5v9m5.6-9v9",
  people:
    "M6 7.6A2.4 2.4 0 1 0 6 2.8a2.4 2.4 0 0 0 0 4.8m-4.7 5.6a4.7 4.7 0 0 1 9.4 0M10.6 7.5a2.3 2.3 0 0 0 0-4.5m1.5 6a4.6 4.6 0 0 1 2.6 4.2",
  pin: "M8 14.2S3.5 9.8 3.5 6.3a4.5 4.5 0 0 1 9 0c0 3.5-4.5 7.9-4.5 7.9M8 7.8a1.5 1.5 0 1 0 0-3 1.5 1.5 0 0 0 0 3",
  play: "M4.8 2.8v10.4L13 8z",
  plus: "M8 3v10M3 8h10",
  question: "M8 14A6 6 0 1 0 8 2a6 6 0 0 0 0 12M6.3 6.3a1.8 1.8 0 1 1 2.6 1.6c-.6.3-.9.7-.9 1.3M8 11.2h.01",
  refresh: "M13.5 8a5.5 5.5 0 1 1-1.6-3.9L13.5 5.7m0-3.4v3.4h-3.4",
  reverse: "M8 3.8v8.4L2.5 8zM13.5 3.8v8.4L8 8z",
  ring: "M8 12.5a4.5 4.5 0 1 0 0-9 4.5 4.5 0 0 0 0 9",
  search: "M7 11.5a4.5 4.5 0 1 0 0-9 4.5 4.5 0 0 0 0 9M10.3 10.3 14 14",
  select: "m3.8 2.3 8.7 6-4 .9-2.2 3.6z",
  send: "M14 2 7.3 8.7M14 2 9.7 14 7.3 8.7 2 6.3z",
  share: "M8 9.8V2.2M5.2 4.8 8 2l2.8 2.8M5 7H3.3v6.7h9.4V7H11",
  shrink: "M13.5 2.5 9.3 6.7m0-3.7v3.7H13M2.5 13.5l4.2-4.2M3 9.3h3.7V13",
  sliders: "M2 4h5m3 0h4M2 8h2m3 0h7M2 12h7m3 0h2M8.5 2.5v3m-3 1v3m5 1v3",
  sparkle: "M8 2l1.5 4.5L14 8l-4.5 1.5L8 14l-1.5-4.5L2 8l4.5-1.5z",
  speaker: "M2.5 6v4H5l3.5 3V3L5 6zm8.5-.2a3.2 3.2 0 0 1 0 4.4M12.8 4a5.7 5.7 0 0 1 0 8",
  "speaker-off": "M2.5 6v4H5l3.5 3V3L5 6zm8.7.3 3.4 3.4m0-3.4-3.4 3.4",
  star: "m8 2 1.8 3.9 4.2.5-3.1 2.9.8 4.2L8 11.4l-3.7 2.1.8-4.2L2 6.4l4.2-.5z",
  stop: "M4 4h8v8H4z",
  trash: "M2.8 4.5h10.4M6.2 4.3V2.5h3.6v1.8M4 4.5l.7 9h6.6l.7-9",
  triangle: "M3 4.5h10L8 12z",
  trim: "M8 2.5v11M2.6 5.3 5.2 8l-2.6 2.7M13.4 5.3 10.8 8l2.6 2.7",
  undo: "M5.5 3 2.5 6l3 3M2.8 6H9a4 4 0 0 1 0 8H6.5",
  unlock: "M3.5 7.3h9v6.2h-9zM5.5 7.3V5a2.5 2.5 0 0 1 4.8-1",
  upload: "M8 10V2.5m-3 3 3-3 3 3m-8.5 8h11",
  user: "M8 8a2.8 2.8 0 1 0 0-5.6A2.8 2.8 0 0 0 8 8m-5.5 5.8a5.5 5.5 0 0 1 11 0",
  warning: "M8 2.3 14.3 13.5H1.7zM8 6.5v3.3m0 1.9h.01",
  woman:
    "M8 8a2.8 2.8 0 1 0 0-5.6A2.8 2.8 0 0 0 8 8M4.4 9.4V5.6a3.6 3.6 0 0 1 7.2 0v3.8m-9.1 4.4a5.5 5.5 0 0 1 11 0",
} as const;

export type IconName = keyof typeof paths;

export interface IconProps {
  name: IconName;
  size?: number;
  /** Filled with its colour: a star that is set, the buttons of a player. */
  full?: boolean;
}

/** Takes the colour of the text around it and says nothing to assistive tools. */
export function Icon({ name, size = 16, full = false }: IconProps) {
  return (
    <svg
      width={size}
      height={size}
      viewBox="0 0 16 16"
      fill={full ? "currentColor" : "none"}
      stroke="currentColor"
      strokeWidth="1.5"
      strokeLinecap="round"
      strokeLinejoin="round"
      style={{ flex: "none" }}
      aria-hidden="true"
    >
      <path d={paths[name]} />
    </svg>
  );
}

/** For a role or an actor without a picture. */
export function faceOf(gender: string | undefined): IconName {
  const word = gender?.trim().toLowerCase();
  return word === "male" || word === "man" ? "man" : word === "female" || word === "woman" ? "woman" : "user";
}
