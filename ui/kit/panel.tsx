import type { ReactNode } from "react";
import { Button, IconButton } from "./button.tsx";
import { Icon, type IconName } from "./icon.tsx";
import styles from "./panel.module.css";
import { Signs } from "./signs.tsx";

/** The small capitals above a part of a panel; a count or buttons stand at the right. */
export function PanelHeading({ title, children }: { title: ReactNode; children?: ReactNode }) {
  return (
    <div className={styles.heading}>
      <h2>
        <Signs>{title}</Signs>
      </h2>
      {children}
    </div>
  );
}

/** What a list or a panel says while there is nothing in it. */
export function EmptyState({
  icon,
  title,
  text,
  action,
}: {
  icon?: IconName;
  title?: ReactNode;
  text?: ReactNode;
  action?: { label: string; onPress: () => void };
}) {
  return (
    <div className={styles.empty}>
      {icon && <Icon name={icon} size={24} />}
      {title && (
        <b>
          <Signs>{title}</Signs>
        </b>
      )}
      {text && (
        <p>
          <Signs>{text}</Signs>
        </p>
      )}
      {action && <Button onClick={action.onPress}>{action.label}</Button>}
    </div>
  );
}

/** Says what went wrong, and offers what can be done about it. */
export function ErrorBox({
  message,
  retry = "Retry",
  onRetry,
  onDismiss,
}: {
  message: ReactNode;
  retry?: string;
  onRetry?: () => void;
  onDismiss?: () => void;
}) {
  return (
    <div className={styles.error} role="alert">
      <Icon name="warning" />
      <div>
        <Signs>{message}</Signs>
      </div>
      {onRetry && (
        <Button size="small" onClick={onRetry}>
          {retry}
        </Button>
      )}
      {onDismiss && <IconButton icon="close" size="small" label="Dismiss" onClick={onDismiss} />}
    </div>
  );
}
