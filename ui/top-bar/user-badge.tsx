import { useAccountStore } from "../stores/account.ts";
import styles from "./account.module.css";

/** The first letter of the name. */
export function UserBadge() {
  const name = useAccountStore((state) => state.userName.trim());
  return <span className={styles.badge}>{([...name][0] ?? "F").toUpperCase()}</span>;
}
