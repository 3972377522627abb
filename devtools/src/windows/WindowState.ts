import { computed, observable } from "@zorvy/signals";
import { clamp, isPlainObject } from "@zorvy/utils";
import type { CSSProperties } from "react";
import type { DockSide, Edge, WindowConfig } from "../host/Plugin.ts";
import { initialRect, keepInPage, type Rect, type Size } from "./geometry.ts";

const DEFAULT: WindowConfig = { defaultSize: { width: 460, height: 360 }, minWidth: 320, minHeight: 240 };

/** The position of a tool window, which floats or is docked to an edge. */
export class WindowState {
  @observable.ref accessor isOpen = false;
  @observable.ref accessor dockSide: DockSide;
  @observable.struct accessor floatRect: Rect;
  @observable.ref accessor dockWidth = 360;
  @observable.ref accessor dockHeight = 320;
  /** Whether a docked window stays visible after the pointer has left it. */
  @observable.ref accessor isPinned = false;
  @observable.ref accessor isHidden = false;
  /** Windows with a higher value are drawn above the others. */
  @observable.ref accessor order = 0;
  /** Whether the pointer is moving or resizing it. */
  @observable.ref accessor isHeld = false;
  /** The edge to which it would be docked if the drag ended now. */
  @observable.ref accessor nextEdge: Edge | undefined;

  constructor(
    readonly id: string,
    readonly page: () => Size,
    readonly config = DEFAULT,
  ) {
    this.dockSide = config.defaultDock ?? "float";
    this.floatRect = initialRect(config, page());
  }

  get isDocked(): boolean {
    return this.dockSide !== "float";
  }

  /**
   * The floating position, adjusted to the current size of the page. `floatRect` stays the same, so the window returns
   * there when the page gets larger.
   */
  @computed get rect(): Rect {
    return keepInPage(this.floatRect, this.page(), this.config);
  }

  @computed get style(): CSSProperties {
    return this.dockSide === "float" ? styleOf(this.rect) : this.dockedStyle(this.dockSide);
  }

  dockedStyle(edge: Edge): CSSProperties {
    const { minWidth, minHeight } = this.config;
    const { width, height } = this.page();
    return edge === "left" || edge === "right"
      ? { [edge]: 0, top: 0, bottom: 0, width: clamp(this.dockWidth, minWidth, width) }
      : { [edge]: 0, left: 0, right: 0, height: clamp(this.dockHeight, minHeight, height) };
  }

  /** The data that is stored across restarts. */
  @computed get record(): object {
    const { isOpen, dockSide, floatRect, dockWidth, dockHeight, isPinned: pinned } = this;
    return { version: 2, isOpen, dockSide, floatRect, dockWidth, dockHeight, pinned };
  }

  restore(record: unknown): void {
    if (!isPlainObject(record) || record.version !== 2) return;
    const { version, pinned, ...rest } = record;
    Object.assign(this, rest, { isPinned: pinned ?? false });
  }
}

function styleOf({ x, y, width, height }: Rect): CSSProperties {
  return { left: x, top: y, width, height };
}
