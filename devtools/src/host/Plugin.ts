import type { ReactNode } from "react";
import type { PluginContext } from "./PluginContext.ts";

declare const apiOf: unique symbol;

/** The name of a plugin, as "core.pdf". Its type says what the plugin offers to others. */
export type PluginId<Api = unknown> = string & { readonly [apiOf]?: Api };

export interface PluginMeta {
  title: string;
  /** One line for the list of plugins. */
  description: string;
  /** The place in that list; the lowest comes first. */
  order: number;
}

/**
 * One tool of the developers. A plugin that needs something of its page is a function that takes it and returns the
 * plugin.
 */
export interface Plugin<Api = unknown> {
  readonly id: PluginId<Api>;
  readonly meta: PluginMeta;
  /** "off" waits until the developer switches the plugin on, and "always" can't be switched off. */
  readonly enablePolicy?: "off" | "always";
  /**
   * Starts the plugin. What it adds is shown once it has finished. Reactions and subscriptions that it starts before it
   * first waits for something end with the plugin; the rest it hands to `context.un`.
   */
  init(context: PluginContext<Api>): void | Promise<void>;
}

/** Gives a plugin its type, and with it those of its context and of what it offers. */
export function definePlugin<Api = unknown>(plugin: Plugin<Api>): Plugin<Api> {
  return plugin;
}

export interface WindowConfig {
  defaultSize: { width: number; height: number };
  /** Where in the page it first floats. In its middle unless told otherwise. */
  defaultPlacement?: "center" | "top-left" | "top-right" | "bottom-left" | "bottom-right";
  /** It floats unless told otherwise. */
  defaultDock?: DockSide;
  minWidth: number;
  minHeight: number;
  /** The edges of the page at which it may stand. All, unless told otherwise. */
  allowedDockSides?: readonly Edge[];
}

export type Edge = "left" | "right" | "top" | "bottom";
export type DockSide = Edge | "float";

export interface WindowSpec {
  id: string;
  title: string;
  /** At 20 px. It takes its colour from the text. */
  icon: ReactNode;
  order: number;
  config?: WindowConfig;
  /** What stands in its header before the buttons. */
  renderHeaderExtras?(): ReactNode;
}

export interface TabSpec {
  /** The id of the window that shows it. */
  window: string;
  id: string;
  title: string;
  order: number;
  /** A tab without it shows only the blocks that plugins add to it. */
  render?(): ReactNode;
}

export interface BlockSpec {
  /** The id of the tab that shows it. */
  tab: string;
  /** 1000 unless told otherwise. */
  order?: number;
  render(): ReactNode;
}
