import type { IconName } from "../kit/icon.tsx";
import type { CleanUpItem, FilmMedia } from "./item.ts";
import { locationImagesOf } from "./location-images.ts";
import { openingFramesOf, storyboardFramesOf, wardrobeShotsOf } from "./scene-pictures.ts";
import { auditionsOf, takesOf } from "./videos.ts";

export interface CleanUpCategory {
  id: string;
  icon: IconName;
  label: string;
  description: string;
  title: string;
  whenEmpty: string;
  holds: "videos" | "pictures";
  itemsOf(film: FilmMedia): CleanUpItem[];
}

export const categories: readonly CleanUpCategory[] = [
  {
    id: "takes",
    icon: "film",
    label: "Takes",
    description: "Director renders, scene by scene",
    title: "Takes",
    whenEmpty: "No takes yet.",
    holds: "videos",
    itemsOf: takesOf,
  },
  {
    id: "auditions",
    icon: "microphone",
    label: "Auditions",
    description: "Cast mode audition clips",
    title: "Auditions",
    whenEmpty: "No auditions yet.",
    holds: "videos",
    itemsOf: auditionsOf,
  },
  {
    id: "opening-frames",
    icon: "image",
    label: "Opening Frames",
    description: "Anchor / key frames per scene",
    title: "Opening Frames",
    whenEmpty: "No opening frames yet.",
    holds: "pictures",
    itemsOf: openingFramesOf,
  },
  {
    id: "storyboards",
    icon: "copy",
    label: "Storyboards",
    description: "AI storyboard frames",
    title: "Storyboard Frames",
    whenEmpty: "No storyboard frames yet.",
    holds: "pictures",
    itemsOf: storyboardFramesOf,
  },
  {
    id: "wardrobe",
    icon: "user",
    label: "Wardrobe Shots",
    description: "Scene wardrobe screen tests",
    title: "Wardrobe Shots",
    whenEmpty: "No wardrobe shots yet.",
    holds: "pictures",
    itemsOf: wardrobeShotsOf,
  },
  {
    id: "locations",
    icon: "home",
    label: "Location Images",
    description: "Reference photos for scene locations",
    title: "Location Images",
    whenEmpty: "No location images yet.",
    holds: "pictures",
    itemsOf: locationImagesOf,
  },
];
