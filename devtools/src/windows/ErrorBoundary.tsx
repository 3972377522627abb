/*
 * Catches what its children throw while rendering and puts an alert in their place, so the tree
 * above keeps working. The static method stores the error for the next render, and
 * `componentDidCatch` logs it.
 */
import { Alert } from "@zorvy/design-system";
import { toError } from "@zorvy/utils";
import { Component, type ReactNode } from "react";

/** Shows the message of what fails inside in its place. */
export class ErrorBoundary extends Component<{ children: ReactNode }, { error?: Error }> {
  override state: { error?: Error } = {};

  /**
   * Anything can be thrown, but `render` needs an object with a `message`.
   */
  static getDerivedStateFromError(error: unknown) {
    return { error: toError(error) };
  }

  override componentDidCatch(error: unknown): void {
    console.error("[devtools] block failed to render:", error);
  }

  override render(): ReactNode {
    // Nothing here clears the error, so the alert stays until the boundary is mounted anew.
    const { error } = this.state;
    return error ? <Alert tone="danger" subtitle={error.message} /> : this.props.children;
  }
}
