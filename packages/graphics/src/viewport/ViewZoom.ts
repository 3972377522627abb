import { action, observable } from "@zorvy/signals";
import { clamp } from "@zorvy/utils";

/** The number of screen pixels per layout pixel, within limits. */
export class ViewZoom {
  @observable.ref accessor value = 1;
  zoomMin = 0.5;
  zoomMax = 2;
  zoomStep = 0.1;
  /** Number of decimal places. */
  precision = 2;

  setBounds({ min = this.zoomMin, max = this.zoomMax }: { min?: number; max?: number }): void {
    this.zoomMin = min;
    this.zoomMax = max;
  }

  @action setZoom(value: number): void {
    this.value = clamp(Number(value.toFixed(this.precision)), this.zoomMin, this.zoomMax);
  }

  zoomIn(): void {
    this.setZoom(this.value + this.zoomStep);
  }

  zoomOut(): void {
    this.setZoom(this.value - this.zoomStep);
  }

  /** Zooms in for a negative value, which means that the wheel was turned away from the user. */
  zoomWheel(sign: number): void {
    if (sign < 0) this.zoomIn();
    else this.zoomOut();
  }
}
