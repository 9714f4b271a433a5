/** What a snapshot was taken before, as the user reads it. One that is not listed is shown as it is. */
export const saveSourceLabels: Record<string, string> = {
  script: "Script saved",
  "scene-continuity": "Scene continuity",
  takes: "Take added",
  cast: "Cast updated",
  look: "Look of the film",
  "production-look": "Production look",
  kestrane: "Kestrane AI",
};
