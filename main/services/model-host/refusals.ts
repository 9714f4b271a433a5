/** What the model host's published kinds of errors mean to a film-maker, and what helps. */
export const refusalTexts: Record<string, string> = {
  image_too_small: "A picture is too small for the model. Use a larger one.",
  image_too_large: "A picture is too large for the model. Use a smaller one.",
  image_load_error: "The model could not read a picture. Use another one, or save it again as JPEG or PNG.",
  unsupported_image_format: "The model does not know this kind of picture. Save it as JPEG or PNG.",
  file_download_error:
    "The model could not open one of the files it was sent. Try again, or use another one.",
  file_too_large: "A file is too large for the model. Use a smaller one.",
  face_detection_error: "The model found no face in a picture. Use one that shows a face clearly.",
  unsupported_video_format: "The model does not know this kind of video. Save it as MP4.",
  video_duration_too_long: "The clip is too long for the model. Cut it shorter.",
  video_duration_too_short: "The clip is too short for the model. Use a longer one.",
  unsupported_audio_format: "The model does not know this kind of sound. Save it as MP3 or WAV.",
  audio_duration_too_long: "The sound is too long for the model. Cut it shorter.",
  audio_duration_too_short: "The sound is too short for the model. Use a longer one.",
  no_media_generated: "The model made nothing of this. Change the wording and try again.",
  feature_not_supported: "The model can't do this with these settings. Change them, or choose another model.",
};

/** For a value that the model does not take. `field` is the model's own word. */
export function unknownValueText(field: string): string {
  return (
    `The model did not take what it was sent as “${field}”. Choose another model or other settings, ` +
    "and tell us about it in Feedback."
  );
}
