import { Component, type ReactNode } from "react";
import { messageOf } from "../../common/result.ts";
import { Button } from "../kit/button.tsx";
import styles from "./rooms.module.css";

/** A panel that fails to draw takes nothing else with it. */
export class FeedbackErrorBoundary extends Component<{ children: ReactNode }, { failure: unknown }> {
  override state = { failure: null };

  static getDerivedStateFromError(failure: unknown) {
    return { failure: failure ?? "Unknown error" };
  }

  override render() {
    const { failure } = this.state;
    if (failure === null) return this.props.children;
    return (
      <div className={styles.failed}>
        <b>Feedback panel failed to load</b>
        <code>{messageOf(failure)}</code>
        <Button onClick={() => this.setState({ failure: null })}>Retry</Button>
      </div>
    );
  }
}
