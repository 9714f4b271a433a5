import type { ReactNode } from "react";
import { IconButton } from "../../kit/button.tsx";
import { Icon } from "../../kit/icon.tsx";
import { Picture } from "../../kit/picture.tsx";
import styles from "./beside-face.module.css";

/** The actor's face, and beside it what is to be decided now. In a narrow dialog the face stands above. */
export function BesideFace({
  title,
  subtitle,
  onBack,
  backTip = "Back",
  onClose,
  headshotPath,
  name,
  caption,
  badge,
  trouble,
  children,
}: {
  title: string;
  subtitle?: string;
  onBack?: () => void;
  backTip?: string;
  onClose?: () => void;
  /** Null leaves its place empty. Without it there is no such place, and the rest stands in the middle. */
  headshotPath?: string | null;
  name: string;
  caption?: string;
  badge?: string;
  /** Why there is no face. */
  trouble?: string | null;
  children: ReactNode;
}) {
  return (
    <section className={styles.screen} aria-label={title}>
      <div className={styles.columns} data-faceless={headshotPath === undefined ? "" : undefined}>
        {headshotPath !== undefined && (
          <figure className={styles.face}>
            {headshotPath ? (
              <Picture path={headshotPath} alt={name} />
            ) : (
              <div className={styles.nobody}>
                {trouble ? <span className={styles.trouble}>😬</span> : <Icon name="user" size={64} />}
                {trouble && <p role="alert">{trouble}</p>}
              </div>
            )}
            {badge && <span className={styles.badge}>{badge}</span>}
            <figcaption>
              <b>{name}</b>
              {caption && <span>{caption}</span>}
            </figcaption>
          </figure>
        )}
        <div className={styles.side}>
          <header className={styles.header}>
            {onBack && <IconButton icon="arrow-left" label={backTip} onClick={onBack} />}
            <div>
              <h1>{title}</h1>
              {subtitle && <p>{subtitle}</p>}
            </div>
            {onClose && <IconButton icon="close" label="Close" onClick={onClose} />}
          </header>
          {children}
        </div>
      </div>
    </section>
  );
}

/** The buttons that end a step, side by side. */
export function LastButtons({ children }: { children: ReactNode }) {
  return <div className={styles.buttons}>{children}</div>;
}
