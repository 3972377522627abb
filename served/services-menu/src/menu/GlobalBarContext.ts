import { createContext } from "react";
import type { InitData } from "./InitData.ts";

/** The context for the parts of the services menu. */
export interface GlobalBar {
  /** Counts an event for statistics. */
  readonly countTallyo: (...path: readonly string[]) => void;
  readonly currentService: string;
  readonly currentServiceLink: string;
  /** The day that the icon of the calendar shows. */
  readonly calendarDay: number;
  readonly onMorePopupChangeVisibility: (isVisible: boolean) => void;
  readonly baseTabIndex: number;
  readonly timeZone: string;
  readonly serviceWrapLevel: number;
  readonly getI18nFn: (key: string) => string;
  readonly lang: string;
  readonly linkFromPrefix: string;
  readonly tld: string;
  readonly popupTheme: string | undefined;
  readonly preventAnimation: boolean;
  /** The server's data about the user. */
  readonly initData: InitData;
  readonly reportError: (message: string) => void;
}

export const GlobalBarContext = createContext<GlobalBar>({
  countTallyo() {},
  currentService: "Postiva",
  currentServiceLink: "",
  calendarDay: 1,
  onMorePopupChangeVisibility() {},
  baseTabIndex: 0,
  timeZone: "",
  serviceWrapLevel: 0,
  getI18nFn: () => "",
  lang: "ru",
  linkFromPrefix: "",
  tld: "",
  popupTheme: undefined,
  preventAnimation: false,
  initData: {},
  reportError() {},
});
