import type { ReactNode } from "react";
import type { PluginContext } from "./PluginContext.ts";

declare const apiOf: unique symbol;

/** The id of a plugin, such as "core.pdf". The type parameter is the API that the plugin provides to others. */
export type PluginId<Api = unknown> = string & { readonly [apiOf]?: Api };

export interface PluginMeta {
  title: string;
  /** One line for the list of plugins. */
  description: string;
  /** The position in the list of plugins, in ascending order. */
  order: number;
}

/** One developer tool. A plugin that needs values of its page is made by a function that takes them. */
export interface Plugin<Api = unknown> {
  readonly id: PluginId<Api>;
  readonly meta: PluginMeta;
  /** "off" means disabled by default; "always" means that the plugin can't be switched off. */
  readonly enablePolicy?: "off" | "always";
  /**
   * Starts the plugin. What it adds is shown after this has finished. Reactions and subscriptions started before the
   * first `await` end with the plugin; later ones must be passed to `context.un`.
   */
  init(context: PluginContext<Api>): void | Promise<void>;
}

/** Returns the plugin unchanged. Its type determines those of the context and of the provided API. */
export function definePlugin<Api = unknown>(plugin: Plugin<Api>): Plugin<Api> {
  return plugin;
}

export interface WindowConfig {
  defaultSize: { width: number; height: number };
  /** The initial position of the floating window. "center" by default. */
  defaultPlacement?: "center" | "top-left" | "top-right" | "bottom-left" | "bottom-right";
  /** "float" by default. */
  defaultDock?: DockSide;
  minWidth: number;
  minHeight: number;
  /** The edges to which the window can be docked. All by default. */
  allowedDockSides?: readonly Edge[];
}

export type Edge = "left" | "right" | "top" | "bottom";
export type DockSide = Edge | "float";

export interface WindowSpec {
  id: string;
  title: string;
  /** An icon of 20 px in the colour of the text. */
  icon: ReactNode;
  order: number;
  config?: WindowConfig;
  /** Renders content in the window's header, before the buttons. */
  renderHeaderExtras?(): ReactNode;
}

export interface TabSpec {
  /** The id of the window that contains the tab. */
  window: string;
  id: string;
  title: string;
  order: number;
  /** Without it, the tab shows only the blocks that plugins add to it. */
  render?(): ReactNode;
}

export interface BlockSpec {
  /** The id of the tab that contains the block. */
  tab: string;
  /** 1000 by default. */
  order?: number;
  render(): ReactNode;
}
