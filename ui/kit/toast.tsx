import { type ReactNode, useEffect, useEffectEvent, useLayoutEffect } from "react";
import { createPortal } from "react-dom";
import { IconButton } from "./button.tsx";
import { inLayer, quietenBelowTopModal } from "./layers.ts";
import { Signs } from "./signs.tsx";
import styles from "./toast.module.css";

/** The stack of toasts at the top right. Render it while there are any. */
export function Toasts({ children }: { children: ReactNode }) {
  useLayoutEffect(quietenBelowTopModal, []);
  return createPortal(
    <div {...inLayer("toasts")} className={styles.toasts} role="status">
      {children}
    </div>,
    document.body,
  );
}

export interface ToastProps {
  icon?: ReactNode;
  title: ReactNode;
  text?: ReactNode;
  action?: { label: string; onPress: () => void };
  onDismiss?: () => void;
}

/** It stays until its owner takes it away. */
export function Toast({ icon, title, text, action, onDismiss }: ToastProps) {
  return (
    <div className={styles.toast}>
      <Signs>{icon}</Signs>
      <div className={styles.words}>
        <b>
          <Signs>{title}</Signs>
        </b>
        {text && (
          <small>
            <Signs>{text}</Signs>
          </small>
        )}
      </div>
      {action && (
        <button type="button" className={styles.action} onClick={action.onPress}>
          {action.label}
        </button>
      )}
      {onDismiss && <IconButton icon="close" size="small" label="Dismiss" onClick={onDismiss} />}
    </div>
  );
}

/** A short word at the bottom centre, above everything, that lets clicks through. `onGone` is called once the time
 *  is up; new words begin the time again. */
export function Notice({ text, ms = 3000, onGone }: { text: string; ms?: number; onGone: () => void }) {
  const tellGone = useEffectEvent(onGone);
  // biome-ignore lint/correctness/useExhaustiveDependencies: new words begin the time again.
  useEffect(() => {
    const timer = setTimeout(() => tellGone(), ms);
    return () => clearTimeout(timer);
  }, [text, ms]);
  return createPortal(
    <div {...inLayer("notice")} className={styles.notice} role="status">
      <Signs>{text}</Signs>
    </div>,
    document.body,
  );
}
