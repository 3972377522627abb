import { debounce } from "@zorvy/utils";
import { type RefObject, useEffect, useRef } from "react";
import { devtoolsPreferences } from "../host/devtoolsPreferences.ts";

/** Restores an element's scroll position as soon as its content is long enough, and stores changes. */
export function useScrollMemory(path: readonly string[]): RefObject<HTMLDivElement | null> {
  const ref = useRef<HTMLDivElement>(null);
  // biome-ignore lint/correctness/useExhaustiveDependencies: an element is mounted for one path.
  useEffect(() => {
    const scroller = ref.current!;
    const remembered = Number(devtoolsPreferences.get(...path) ?? 0);
    /** The last position that was set here. Another position comes from the user. */
    let applied = 0;
    const observer = new ResizeObserver(() => {
      scroller.scrollTop = remembered;
      applied = scroller.scrollTop;
      // Scroll positions can be fractions if the page is zoomed.
      if (Math.abs(applied - remembered) < 1) observer.disconnect();
    });
    observer.observe(scroller.firstElementChild!);
    let position = remembered;
    const save = () =>
      position !== Number(devtoolsPreferences.get(...path) ?? 0) && devtoolsPreferences.set(path, position);
    const saveLater = debounce(save, 150);
    const follow = () => {
      if (scroller.scrollTop === applied) return;
      observer.disconnect();
      position = Math.round(scroller.scrollTop);
      saveLater();
    };
    scroller.addEventListener("scroll", follow);
    return () => {
      scroller.removeEventListener("scroll", follow);
      observer.disconnect();
      saveLater.cancel();
      save();
    };
  }, []);
  return ref;
}
