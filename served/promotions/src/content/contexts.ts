import { type ComponentType, createContext } from "react";
import type { ImageStore } from "../records/Promo.ts";
import type { FormatProps } from "./FormatProps.ts";
import { MetricsLogger } from "./MetricsLogger.ts";

export type ThemeType = "dark" | "light";
export type Platform = "desktop" | "touch";

/** A component or click handler of the web page for a single promotion. */
export interface PromoPlugin {
  /** The name of the promotion. */
  readonly id: string;
  readonly Component?: ComponentType<FormatProps>;
  readonly onActionButtonClick?: () => void;
}

export interface PromoEnvironment {
  /** The services that sell plans and that receive forms. */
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

/** The modifiers for a theme's class names, such as `{ color: "dark" }`. */
export type Theme = Readonly<Record<string, string | boolean | undefined>>;

export interface Themes {
  /** The theme of the promotion. */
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
  /** The texts as received from the service, not validated. */
  readonly translations: unknown;
  readonly tld?: string | undefined;
}>({ keysetId: "", lang: "ru", translations: undefined });

export const MetricsContext = createContext(new MetricsLogger(() => {}, "popup", ""));
