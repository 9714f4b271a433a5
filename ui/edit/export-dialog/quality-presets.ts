import type { IconName } from "../../kit/icon.tsx";

export const exportQualityPresets = [
  { id: "high", label: "High Quality", subtitle: "1080p · CRF 18 · H.264", icon: "star" },
  { id: "medium", label: "Medium", subtitle: "1080p · CRF 23 · H.264", icon: "film" },
  { id: "small", label: "Small / Web", subtitle: "720p · CRF 28 · H.264", icon: "send" },
] as const satisfies { id: string; label: string; subtitle: string; icon: IconName }[];

export type ExportQuality = (typeof exportQualityPresets)[number]["id"];
