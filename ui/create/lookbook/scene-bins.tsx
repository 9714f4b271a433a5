/** The scenes of the script, each with its four bins of pictures. */
export function SceneBins() {
  return null;
}
