export interface GrabbedFrame {
  /** JPEG as base64, as the main process takes it. To show it: `data:image/jpeg;base64,…`. */
  imageData: string;
  width: number;
  height: number;
}

/** The picture that a video shows at this moment, in its own size. */
export function frameOf(video: HTMLVideoElement, quality = 0.92): GrabbedFrame {
  const canvas = document.createElement("canvas");
  canvas.width = video.videoWidth || 1920;
  canvas.height = video.videoHeight || 1080;
  canvas.getContext("2d")!.drawImage(video, 0, 0, canvas.width, canvas.height);
  const address = canvas.toDataURL("image/jpeg", quality);
  return {
    imageData: address.slice(address.indexOf(",") + 1),
    width: canvas.width,
    height: canvas.height,
  };
}
