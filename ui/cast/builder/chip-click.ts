/** A short, dry click, each time at a slightly different height. */
export function playChipClick(): void {
  try {
    const audio = new AudioContext();
    const tone = audio.createOscillator();
    const volume = audio.createGain();
    const end = audio.currentTime + 0.08;
    tone.frequency.value = 640 + Math.random() * 320;
    volume.gain.setValueAtTime(0.05, audio.currentTime);
    volume.gain.exponentialRampToValueAtTime(0.001, end);
    tone.connect(volume).connect(audio.destination);
    tone.onended = () => void audio.close();
    tone.start();
    tone.stop(end);
  } catch {
    // On a machine without sound there is no click.
  }
}
