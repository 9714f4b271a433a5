import styles from "./rehearsal.module.css";

/** Stand-ins play the services, and nobody is charged for anything. */
export const isRehearsal = Boolean(globalThis.window?.studioSettings?.isRehearsal);

const words = "Rehearsal: nothing is charged";

/** Below a price that one is asked to agree to. */
export const Rehearsal = () => isRehearsal && <small className={styles.line}>{words}</small>;

/** For the `data-tip` of every smaller price. */
export const rehearsalTip = isRehearsal ? words : undefined;
