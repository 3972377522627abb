import type { ErrorInfo } from "react";
import type { PromoEnvironment, PromoPlugin, Theme } from "../content/contexts.ts";
import type { Registry } from "../content/FormatProps.ts";
import type { ImageStore, SelectedPromo } from "../records/Promo.ts";
import type { UserData } from "../userData/UserData.ts";

/** What a page gives to all its promotions. It leaves out what it doesn't have. */
export interface PromoHost
  extends Partial<
    Pick<PromoEnvironment, "uid" | "project" | "platform" | "urls" | "quendoOuterPayHandler" | "serviceActions">
  > {
  readonly lang: string;
  readonly tld?: string | undefined;
  readonly isDark?: boolean | undefined;
  /** Themes of the page's own: the one that it has now, and those of promotions that choose a dark or a light one. */
  readonly theme?: Theme | undefined;
  readonly darkTheme?: Theme | undefined;
  readonly lightTheme?: Theme | undefined;
  /** Chooses the formats for fingers. */
  readonly isTouch?: boolean | undefined;
  /** While something else has the user's attention, promotions stay as they are, unseen. */
  readonly isActive: boolean;
  /** A panel is open beside the document. What would cover it waits. */
  readonly isEdgeTaken?: boolean | undefined;
  readonly translations?: unknown;
  readonly imageStore?: ImageStore | undefined;
  readonly plugins?: readonly PromoPlugin[] | undefined;
  /** Takes the place of the formats that are built in. */
  readonly externalRegistry?: Registry | undefined;
  readonly userData?: Pick<UserData, "saveShow" | "saveAction"> | undefined;
  /** The clock by which the user's data is kept. */
  getNow?(): number;
  /** Whether the user pays for something, if that is known. */
  readonly hasSubscription?: boolean | undefined;
  sendMetric?(...path: string[]): void;
  /** A promotion has come up, each time. */
  onShow?(): void;
  /**
   * One was closed that doesn't wait for its next turn. It goes when `isActive` says so, or with its place in the list.
   */
  deactivate?(): void;
  /** A promotion has failed while it was drawn, and is gone. */
  onError?(error: unknown, info: ErrorInfo): void;
}

export interface MultiplePromoRendererProps extends PromoHost {
  readonly currentPromos: readonly SelectedPromo[];
  onClose?(promo: SelectedPromo): void;
}
