import type { ErrorInfo } from "react";
import type { PromoEnvironment, PromoPlugin, Theme } from "../content/contexts.ts";
import type { FormatRegistry } from "../content/FormatProps.ts";
import type { ImageStore, SelectedPromo } from "../records/Promo.ts";
import type { UserData } from "../userData/UserData.ts";

/** The data and callbacks that a page provides for all promotions. All unsupported ones can be omitted. */
export interface PromoHost
  extends Partial<
    Pick<PromoEnvironment, "uid" | "project" | "platform" | "urls" | "quendoOuterPayHandler" | "serviceActions">
  > {
  readonly lang: string;
  readonly tld?: string | undefined;
  readonly isDark?: boolean | undefined;
  /** The page's own themes: the current one, and those for promotions that require a dark or light theme. */
  readonly theme?: Theme | undefined;
  readonly darkTheme?: Theme | undefined;
  readonly lightTheme?: Theme | undefined;
  /** Whether to use the formats for touch screens. */
  readonly isTouch?: boolean | undefined;
  /** If `false`, promotions are hidden without being closed. */
  readonly isActive: boolean;
  /** Whether a panel is open next to the document. Promotions that would cover it are hidden. */
  readonly isEdgeTaken?: boolean | undefined;
  readonly translations?: unknown;
  readonly imageStore?: ImageStore | undefined;
  readonly plugins?: readonly PromoPlugin[] | undefined;
  /** Replaces the built-in formats. */
  readonly externalRegistry?: FormatRegistry | undefined;
  readonly userData?: Pick<UserData, "saveShow" | "saveAction"> | undefined;
  /** Returns the current time for the stored user data. The default is the system's clock. */
  getNow?(): number;
  /** Whether the user has a paid plan. `undefined` if unknown. */
  readonly hasSubscription?: boolean | undefined;
  sendMetric?(...path: string[]): void;
  /** Called each time a promotion appears. */
  onShow?(): void;
  /**
   * Called when a promotion was closed that doesn't wait for another click or event. It disappears when `isActive`
   * changes or it is removed from the list.
   */
  deactivate?(): void;
  /** Called when a promotion has failed to render and was removed. */
  onError?(error: unknown, info: ErrorInfo): void;
}

export interface MultiplePromoRendererProps extends PromoHost {
  readonly currentPromos: readonly SelectedPromo[];
  onClose?(promo: SelectedPromo): void;
}
