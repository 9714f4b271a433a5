import { useEffect, useState } from "react";
import { IconButton } from "./button.tsx";
import { onPress } from "./on-press.ts";
import styles from "./refresh-button.module.css";

/** For a list that is brought in step at once: its icon turns long enough to be seen. */
export function RefreshButton({ label, onRefresh }: { label: string; onRefresh: () => void }) {
  const [isTurning, turn] = useState(false);
  useEffect(() => {
    if (!isTurning) return;
    const timer = setTimeout(() => turn(false), 600);
    return () => clearTimeout(timer);
  }, [isTurning]);
  const refresh = () => {
    turn(true);
    onRefresh();
  };
  return (
    <IconButton
      icon="refresh"
      size="small"
      label={label}
      className={isTurning ? styles.turning : undefined}
      {...onPress(refresh)}
    />
  );
}
