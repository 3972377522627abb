import { Component, type ErrorInfo, type ReactNode } from "react";

interface PromoErrorBoundaryProps {
  onError: (error: unknown, info: ErrorInfo) => void;
  children: ReactNode;
}

/** Removes a promotion that fails to render, without affecting the rest of the page. */
export class PromoErrorBoundary extends Component<PromoErrorBoundaryProps> {
  override state = { hasFailed: false };

  static getDerivedStateFromError() {
    return { hasFailed: true };
  }

  override componentDidCatch(error: unknown, info: ErrorInfo): void {
    console.error("[flyerbox]", error);
    this.props.onError(error, info);
  }

  override render(): ReactNode {
    return this.state.hasFailed ? null : this.props.children;
  }
}
