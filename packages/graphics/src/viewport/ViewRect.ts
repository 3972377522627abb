import { action, observable } from "@zorvy/signals";

export interface Point {
  readonly x: number;
  readonly y: number;
}

export interface Size {
  readonly width: number;
  readonly height: number;
}

type RectValue = Partial<Point & Size & { zoom: number }>;

/** A rectangle on the screen at a zoom. */
abstract class ZoomedRect {
  abstract x: number;
  abstract y: number;
  abstract width: number;
  abstract height: number;
  abstract zoom: number;

  /** With `round`, positions are rounded down to whole pixels, and sizes up. */
  constructor(readonly round: boolean) {}

  get right(): number {
    return this.x + this.width;
  }
  get bottom(): number {
    return this.y + this.height;
  }
  get center(): Point {
    return { x: this.x + this.width / 2, y: this.y + this.height / 2 };
  }

  /** The rectangle at zoom 1. */
  get zoomed(): ViewRect {
    const { x, y, width, height, zoom } = this;
    return new ViewRect().setValue({
      x: x / zoom,
      y: y / zoom,
      width: width / zoom,
      height: height / zoom,
      zoom: 1 / zoom,
    });
  }

  /** Omitted values stay unchanged. */
  setValue({ x = this.x, y = this.y, width = this.width, height = this.height, zoom = this.zoom }: RectValue): this {
    this.x = this.round ? Math.floor(x) : x;
    this.y = this.round ? Math.floor(y) : y;
    this.width = this.round ? Math.ceil(width) : width;
    this.height = this.round ? Math.ceil(height) : height;
    this.zoom = zoom;
    return this;
  }
}

/** A rectangle that isn't observable. */
export class ViewRect extends ZoomedRect {
  x = 0;
  y = 0;
  width = 0;
  height = 0;
  zoom = 1;

  constructor(round = false) {
    super(round);
  }

  /** Without `zoom`, sets it to 1. */
  override setValue(value: RectValue): this {
    return super.setValue({ ...value, zoom: value.zoom ?? 1 });
  }
}

/** An observable rectangle on the screen. */
export class ObservableViewRect extends ZoomedRect {
  @observable.ref accessor x = 0;
  @observable.ref accessor y = 0;
  @observable.ref accessor width = 0;
  @observable.ref accessor height = 0;
  @observable.ref accessor zoom = 1;

  constructor(round = true) {
    super(round);
  }

  @action override setValue(value: RectValue): this {
    return super.setValue(value);
  }
}
