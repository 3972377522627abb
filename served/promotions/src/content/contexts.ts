import { type ComponentType, createContext } from "react";
import type { ImageStore } from "../records/Promo.ts";
import type { FormatProps } from "./FormatProps.ts";
import { MetricsLogger } from "./MetricsLogger.ts";

export type ThemeType = "dark" | "light";
export type Platform = "desktop" | "touch";

/** What the page offers to promotions of its own, or has instead of a format. */
export interface PromoPlugin {
  /** The name of the promotion. */
  readonly id: string;
  readonly Component?: ComponentType<FormatProps>;
  readonly onActionButtonClick?: () => void;
}

export interface PromoEnvironment {
  /** What sells tariffs, and what takes filled-in forms. */
  readonly urls: { readonly marvane?: string | undefined; readonly gateway?: string | undefined };
  readonly uid: string;
  readonly project: string;
  readonly promoId: string;
  readonly platform: Platform | "";
  readonly quendoOuterPayHandler?: ((product: Readonly<Record<string, unknown>>) => void) | undefined;
  readonly serviceActions?: Readonly<Record<string, (args: unknown) => void | Promise<void>>> | undefined;
}

export const EnvironmentContext = createContext<PromoEnvironment>({
  urls: {},
  uid: "",
  project: "",
  promoId: "",
  platform: "",
});

export const ImagesContext = createContext<{ readonly imageStore: ImageStore }>({
  imageStore: { pictures: [], backgrounds: [], backgroundsCss: [], icons: [], animations: [] },
});

export const PluginContext = createContext<PromoPlugin | undefined>(undefined);

/** The modifiers of a theme's class names, as `{ color: "dark" }`. */
export type Theme = Readonly<Record<string, string | boolean | undefined>>;

export interface Themes {
  /** The one that a promotion has. */
  readonly theme: Theme;
  readonly isDark: boolean;
  readonly darkTheme: Theme;
  readonly lightTheme: Theme;
}

export const darkTheme: Theme = { color: "dark" };
export const lightTheme: Theme = { color: "light" };

export const ThemeContext = createContext<Themes>({ theme: lightTheme, isDark: false, darkTheme, lightTheme });

export const TranslationsContext = createContext<{
  readonly keysetId: string;
  readonly lang: string;
  /** Whatever the service has sent. */
  readonly translations: unknown;
  readonly tld?: string | undefined;
}>({ keysetId: "", lang: "ru", translations: undefined });

export const MetricsContext = createContext(new MetricsLogger(() => {}, "popup", ""));
