export interface System {
  node: string[];
  ffmpeg: string[];
  ffprobe: string[];
  browser: string[];
  voices: ("say" | "flite" | "espeak-ng")[];
  secrets: "security" | "secret-tool";
  links: "open" | "xdg-open";
  notices: "osascript" | "notify-send";
  sleep: "caffeinate" | "systemd-inhibit";
  icon: "osacompile" | "desktop entry";
}

export const systems: Record<"mac" | "debian", System>;
export function thisSystem(): System;
export function findPrograms(kind: "node" | "ffmpeg" | "ffprobe" | "browser"): string[];
export function isOnSearchPath(name: string): boolean;
export function packagedPrograms(): string[];
export const browserCache: string;
