import { genderIn } from "../../common/cast/appearance.ts";
import { faceOf, Icon } from "../kit/icon.tsx";
import { Picture } from "../kit/picture.tsx";
import type { Actor } from "../stores/cast.ts";
import styles from "./face.module.css";

/** An actor in a circle. For a role that nobody plays yet, it shows that somebody is missing. */
export function Face({ actor, gender, size }: { actor?: Actor; gender?: string; size: number }) {
  const place = { width: size, height: size };
  if (actor?.headshotPath) {
    return <Picture path={actor.headshotPath} alt="" loading="lazy" className={styles.face} style={place} />;
  }
  return (
    <span className={styles.face} data-nobody={actor ? undefined : ""} style={place}>
      <Icon name={faceWithoutPicture(actor?.gender ?? gender)} size={Math.round(size * 0.42)} />
    </span>
  );
}

export function faceWithoutPicture(gender = "") {
  return faceOf(genderIn(gender) ?? undefined);
}
