import { logger } from "@zorvy/signals";
import { Component, type ReactNode } from "react";

/**
 * Hides a component that fails to render. Otherwise a single faulty control would remove the whole editor from the
 * screen.
 */
export class OptionalUi extends Component<{ name: string; children: ReactNode }> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown): void {
    logger.warn("Optional UI failed and was hidden", "ui", { error, additional: { component: this.props.name } });
  }

  override render(): ReactNode {
    return this.state.hasFailed ? null : this.props.children;
  }
}
