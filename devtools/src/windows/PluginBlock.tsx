import { Alert, Skeleton } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { toError } from "@zorvy/utils";
import { Component, type ReactNode, Suspense } from "react";

/** Shows the message of an error that a child throws while rendering. */
class ErrorBoundary extends Component<{ children: ReactNode }, { error?: Error }> {
  override state: { error?: Error } = {};

  static getDerivedStateFromError(error: unknown) {
    return { error: toError(error) };
  }

  override componentDidCatch(error: unknown): void {
    console.error("[devtools] block failed to render:", error);
  }

  override render(): ReactNode {
    const { error } = this.state;
    return error ? <Alert tone="danger" subtitle={error.message} /> : this.props.children;
  }
}

/** Renders the content of a plugin, so that its errors don't affect the others. */
export function PluginBlock({ render }: { render(): ReactNode }) {
  return (
    <ErrorBoundary>
      <Suspense fallback={<Skeleton style={{ width: "100%", height: 48 }} />}>
        <Content render={render} />
      </Suspense>
    </ErrorBoundary>
  );
}

const Content = observer(({ render }: { render(): ReactNode }) => render());
