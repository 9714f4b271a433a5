import { Choices } from "../../kit/choices.tsx";
import { Picture } from "../../kit/picture.tsx";
import styles from "./beside-face.module.css";

/** Every face is paid for, and can be taken after all. */
export function EarlierFaces({
  faces = [],
  chosen,
  onChoose,
}: {
  /** The oldest first. */
  faces: string[] | undefined;
  chosen: string | null;
  onChoose: (face: string) => void;
}) {
  if (faces.length < 2) return null;
  return (
    <Choices
      label="Faces"
      look="tiles"
      columns={4}
      chosen={chosen ?? undefined}
      onChoose={onChoose}
      choices={faces.map((face, index) => ({
        id: face,
        label: index + 1,
        picture: <Picture className={styles.earlier} path={face} alt={`Face ${index + 1}`} />,
      }))}
    />
  );
}
