import { PanelHeading } from "../kit/panel.tsx";
import { useProjectStore } from "../stores/project.ts";
import { summarizeFilm } from "./film-summary.ts";
import styles from "./look.module.css";

/** What was chosen so far, at a glance. */
export function MyFilm() {
  const { currentProject, contentMode, animationStyleId, customAnimationStyle } = useProjectStore();
  const { format, style, aspect, personalStyle } = summarizeFilm({
    ...currentProject?.settings,
    contentMode,
    animationStyleId,
    customAnimationStyle,
  });
  if (!style && !aspect && !personalStyle) return null;
  const rows = { Format: format, Style: style, Aspect: aspect };
  return (
    <section className={styles.film} aria-label="My Film">
      <PanelHeading title="My Film" />
      <dl>
        {Object.entries(rows).map(
          ([name, value]) =>
            value && (
              <div key={name}>
                <dt>{name}</dt>
                <dd>{value}</dd>
              </div>
            ),
        )}
      </dl>
      {personalStyle && <blockquote>“{personalStyle}”</blockquote>}
    </section>
  );
}
