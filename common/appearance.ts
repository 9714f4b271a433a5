/** What somebody looks like, in words: an actor, a role, or somebody who is still to be painted. */
export interface Appearance {
  gender?: string;
  ethnicity?: string;
  build?: string;
  height?: string;
  weight?: string;
  hairColor?: string;
  hairStyle?: string;
  eyeColor?: string;
  skinTone?: string;
  distinguishingFeatures?: string;
}
