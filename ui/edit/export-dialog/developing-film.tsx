import type { CSSProperties } from "react";
import { endOf, lengthOfCut, type PlayedCut } from "../../../common/edit/played-cut.ts";
import { filmstrips, picturesBetween, thumbnails } from "../../media/pictures-of-video.ts";
import { useRead } from "../../media/reader.ts";
import styles from "./export-dialog.module.css";

/** Where its pictures stand in the film, as parts of its length. */
const places = [1, 3, 5, 7, 9, 11].map((twelfth) => twelfth / 12);

/** The film in a few pictures, lit as far as it is done. */
export function DevelopingFilm({ cut, percent }: { cut: PlayedCut; percent: number }) {
  const length = lengthOfCut(cut);
  return (
    <div
      className={styles.film}
      style={{ "--done": `${percent}%` } as CSSProperties}
      data-done={percent === 100 ? "" : undefined}
    >
      {places.map((place) => (
        <PictureAt key={place} cut={cut} time={place * length} />
      ))}
    </div>
  );
}

function PictureAt({ cut, time }: { cut: PlayedCut; time: number }) {
  const clip = cut.clips.findLast(({ at }) => at <= time);
  const filePath = clip && time < endOf(clip) ? clip.filePath : undefined;
  const thumbnail = useRead(thumbnails, filePath);
  if (!clip || !filePath) return <i />;
  const second = clip.sourceIn + time - clip.at;
  const [nearest] = picturesBetween(filmstrips.known(filePath) ?? [], second, second, 1);
  const picture = nearest?.picture ?? thumbnail;
  return picture ? <img src={picture} alt="" /> : <i />;
}
