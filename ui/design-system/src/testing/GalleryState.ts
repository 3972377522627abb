import { action, observable } from "@zorvy/signals";
import type { Placement } from "../layers/positioning.ts";

const initialValues = {
  isBold: false,
  canSave: false,
  mode: "edit",
  style: "normal",
  font: "Font 150",
  size: 11,
  zoom: 1,
  color: "#C62D25" as string | undefined,
  name: "",
  indent: 1.25 as number | undefined,
  side: "left",
  statistics: ["sum"],
  keepsLines: true,
  tab: "fields",
  cards: ["Понедельник", "Вторник", "Среда", "Четверг"],
  popovers: [] as string[],
  caret: undefined as { x: number; y: number; height: number } | undefined,
  tip: undefined as { x: number; y: number; placement?: Placement | readonly Placement[] } | undefined,
  menuPoint: undefined as { x: number; y: number } | undefined,
};

export type GalleryValues = typeof initialValues;

/** The state of the gallery's controls. Tests access it as `gallery`. */
export class GalleryState {
  @observable.ref accessor values = initialValues;
  /** The executed commands, each with the id of the element that had the focus. */
  readonly commands: string[] = [];
  /** Number of calls for the rows of a menu. */
  menuBuilds = 0;

  @action set(values: Partial<GalleryValues>): void {
    this.values = { ...this.values, ...values };
  }

  setter<Key extends keyof GalleryValues>(key: Key): (value: GalleryValues[Key]) => void {
    return (value) => this.set({ [key]: value });
  }

  command(name: string): () => void {
    return () => void this.commands.push(`${name} in ${document.activeElement?.id}`);
  }
}

export const gallery = new GalleryState();
