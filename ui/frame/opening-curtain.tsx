import { Spinner } from "../kit/spinner.tsx";
import { useFilmStatus } from "../project/film-status.ts";
import styles from "./opening-curtain.module.css";

/** While a film is being opened nobody can type into what is about to be replaced. Most open before this is seen. */
export function OpeningCurtain() {
  const isLoading = useFilmStatus((state) => state.isLoading);
  return (
    isLoading && (
      <div className={styles.curtain} role="status">
        <Spinner size={20} />
        Opening…
      </div>
    )
  );
}
