import { Skeleton } from "@zorvy/design-system";
import { observer } from "@zorvy/signals/react";
import { type ReactNode, Suspense } from "react";
import { ErrorBoundary } from "./ErrorBoundary.tsx";

/** Shows what a plugin draws, and keeps its troubles from the rest. */
export function Block({ render }: { render(): ReactNode }) {
  return (
    <ErrorBoundary>
      <Suspense fallback={<Skeleton style={{ width: "100%", height: 48 }} />}>
        <Content render={render} />
      </Suspense>
    </ErrorBoundary>
  );
}

const Content = observer(({ render }: { render(): ReactNode }) => render());
