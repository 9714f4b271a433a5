import { Component, type ReactNode } from "react";
import { messageOf } from "../../common/result.ts";
import { Button } from "../kit/button.tsx";
import { useProjectStore } from "../stores/project.ts";
import styles from "./rooms.module.css";

export interface FailureBoundaryProps {
  /** What is said when it happens. */
  title?: string;
  children: ReactNode;
}

/** What fails to draw takes nothing else with it: the film goes on being saved, and there is a way to another room. */
export class FailureBoundary extends Component<FailureBoundaryProps, { failure: unknown }> {
  override state = { failure: null };

  static getDerivedStateFromError(failure: unknown) {
    return { failure: failure ?? "Unknown error" };
  }

  /** Another film may be drawn after all. */
  #stop = () => {};
  override componentDidMount() {
    this.#stop = useProjectStore.subscribe(({ currentProject }, before) => {
      if (currentProject?.id !== before.currentProject?.id) this.setState({ failure: null });
    });
  }
  override componentWillUnmount() {
    this.#stop();
  }

  override render() {
    const { failure } = this.state;
    if (failure === null) return this.props.children;
    return (
      <div className={styles.failed} role="alert">
        <b>{this.props.title ?? "This part of the studio failed to load"}</b>
        <code>{messageOf(failure)}</code>
        <Button onClick={() => this.setState({ failure: null })}>Retry</Button>
      </div>
    );
  }
}
