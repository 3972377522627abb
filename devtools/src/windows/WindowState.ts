import { computed, observable } from "@zorvy/signals";
import { clamp, isPlainObject } from "@zorvy/utils";
import type { CSSProperties } from "react";
import type { DockSide, Edge, WindowConfig } from "../host/Plugin.ts";
import { firstRect, keepInPage, type Rect, type Size } from "./geometry.ts";

const DEFAULT: WindowConfig = { defaultSize: { width: 460, height: 360 }, minWidth: 320, minHeight: 240 };

/** Where a window of the tools stands. It may float over the page, or be docked to one of its edges. */
export class WindowState {
  @observable.ref accessor isOpen = false;
  @observable.ref accessor dockSide: DockSide;
  @observable.struct accessor floatRect: Rect;
  @observable.ref accessor dockWidth = 360;
  @observable.ref accessor dockHeight = 320;
  /** Keeps a docked window from hiding behind its edge when the pointer has left it. */
  @observable.ref accessor isPinned = false;
  @observable.ref accessor isHidden = false;
  /** The higher, the nearer to the user. */
  @observable.ref accessor order = 0;
  /** The pointer is moving or resizing it. */
  @observable.ref accessor isHeld = false;
  /** Where it would be docked if the pointer let it go now. */
  @observable.ref accessor nextEdge: Edge | undefined;

  constructor(
    readonly id: string,
    readonly page: () => Size,
    readonly config = DEFAULT,
  ) {
    this.dockSide = config.defaultDock ?? "float";
    this.floatRect = firstRect(config, page());
  }

  get isDocked(): boolean {
    return this.dockSide !== "float";
  }

  /** Its place as long as the page is as large as now. In a larger one it goes back to where it was. */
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

  /** What is remembered of it. */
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
