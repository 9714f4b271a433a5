import type { ComponentProps, ReactNode } from "react";
import { clockTime } from "../../common/words.ts";
import { Icon, type IconName } from "../kit/icon.tsx";
import { Picture } from "../kit/picture.tsx";
import { Rating } from "../kit/rating.tsx";
import { ClipThumbnail } from "./clip-media.tsx";
import styles from "./media.module.css";

/** What a row and a card say of a take, an audition, an actor or a picture. Every other attribute of an element can be
 *  given as well: to drag it, or to open a menu at it. */
export interface MediaWords extends Omit<ComponentProps<"div">, "title"> {
  title: ReactNode;
  /** Smaller lines below the title, each cut to fit; what is empty is left out. */
  lines?: readonly ReactNode[];
  /** A video of which the first picture is shown. */
  video?: string;
  picture?: string;
  /** Stands in the place of a picture where there is none. */
  icon?: IconName;
  /** Seconds. */
  duration?: number;
  /** Left out, it has no rating sign; `null` is "not rated". */
  rating?: string | null;
  /** What a press on that sign does. */
  onRating?: { label: string; press: () => void };
  /** It is on view somewhere, or was chosen. */
  isCurrent?: boolean;
  onPress?: () => void;
  /** What a press does, when the title doesn't say it. */
  tip?: string;
  /** Buttons of its own. */
  tools?: ReactNode;
}

export interface MediaRowProps extends MediaWords {
  /** Stands before the picture: a tick box. */
  lead?: ReactNode;
  size?: "small" | "medium";
  /** The tools show on pointing, and when the Tab key reaches them. */
  quietTools?: boolean;
}

/** A still beside a few words. */
export function MediaRow({
  title,
  lines = [],
  video,
  picture,
  icon,
  duration,
  rating,
  onRating,
  isCurrent,
  onPress,
  tip,
  tools,
  lead,
  size = "small",
  quietTools,
  ...rest
}: MediaRowProps) {
  return (
    <div
      {...rest}
      className={styles.row}
      data-size={size}
      data-pressable={onPress && ""}
      aria-current={isCurrent || undefined}
    >
      {lead}
      <span className={styles.still}>
        <Still video={video} picture={picture} icon={icon} />
        {duration ? <small className={styles.length}>{clockTime(duration)}</small> : null}
      </span>
      <div className={styles.words}>
        <div className={styles.head}>
          {onRating && (
            <button
              type="button"
              className={styles.rate}
              aria-label={onRating.label}
              data-tip={onRating.label}
              onClick={onRating.press}
            >
              <Rating rating={rating} worded />
            </button>
          )}
          <Title onPress={onPress} tip={tip}>
            {rating !== undefined && !onRating && <Rating rating={rating} />}
            <span>{title}</span>
          </Title>
        </div>
        {lines.map(
          // biome-ignore lint/suspicious/noArrayIndexKey: lines have no identity but their place.
          (line, order) => line && <small key={order}>{line}</small>,
        )}
      </div>
      {tools && (
        <div className={styles.tools} data-quiet={quietTools ? "" : undefined}>
          {tools}
        </div>
      )}
    </div>
  );
}

export interface MediaCardProps
  extends Omit<MediaWords, "video" | "duration" | "rating" | "onRating" | "isCurrent"> {
  /** Words over the picture's foot. */
  caption?: ReactNode;
  /** Width to height of the picture. */
  aspect?: number;
}

/** A picture with a few words below it; its tools stand in the picture's corner. */
export function MediaCard({
  title,
  lines = [],
  picture,
  icon,
  onPress,
  tip,
  tools,
  caption,
  aspect = 16 / 9,
  ...rest
}: MediaCardProps) {
  return (
    <div {...rest} className={styles.card} data-pressable={onPress && ""}>
      <span className={styles.still} style={{ aspectRatio: aspect }}>
        <Still picture={picture} icon={icon} />
        {caption && <small className={styles.caption}>{caption}</small>}
      </span>
      <div className={styles.words}>
        <Title onPress={onPress} tip={tip}>
          <span>{title}</span>
        </Title>
        {lines.map(
          // biome-ignore lint/suspicious/noArrayIndexKey: lines have no identity but their place.
          (line, order) => line && <small key={order}>{line}</small>,
        )}
      </div>
      {tools && <div className={styles.corner}>{tools}</div>}
    </div>
  );
}

function Still({ video, picture, icon }: Pick<MediaWords, "video" | "picture" | "icon">) {
  if (icon && !video && !picture) {
    return (
      <span className={styles.icon}>
        <Icon name={icon} size={32} />
      </span>
    );
  }
  if (picture || !video) return <Picture path={picture ?? ""} alt="" loading="lazy" />;
  return <ClipThumbnail filePath={video} />;
}

/** A press anywhere on the row or card is one on its title; the tools lie above it. */
function Title({ onPress, tip, children }: Pick<MediaWords, "onPress" | "tip" | "children">) {
  if (!onPress) return <b className={styles.title}>{children}</b>;
  return (
    <button type="button" className={styles.title} data-tip={tip} onClick={onPress}>
      {children}
    </button>
  );
}
