import { createElement } from "react";
import { cn } from "./cn.ts";
import type { ModifierWrapper } from "./withBemMod.ts";

/**
 * Combines several wrappers. The first is the outermost, except that all wrappers that only add class names are
 * combined into one around the others.
 */
export function compose(...wrappers: readonly ModifierWrapper[]): ModifierWrapper {
  const simple = wrappers.filter(({ __isSimple }) => __isSimple);
  const others = wrappers.filter(({ __isSimple }) => !__isSimple);
  const layers = simple.length ? [combine(simple), ...others] : others;
  return (Wrapped) => layers.reduceRight((inner, wrap) => wrap(inner), Wrapped);
}

/** Like `compose`, for wrappers of different values of the same property. */
export const composeU = compose;

function combine(wrappers: readonly ModifierWrapper[]): ModifierWrapper {
  const className = cn(wrappers[0]!.__blockName!);
  const groups = new Map<string, ModifierWrapper[]>();
  for (const wrapper of wrappers) groups.set(wrapper.__mod!, [...(groups.get(wrapper.__mod!) ?? []), wrapper]);
  return (Wrapped) => (props) => {
    const modifiers: Record<string, string | boolean> = {};
    const passed = { ...props };
    for (const [name, group] of groups) {
      const value = props[name];
      const isSwitchedOff = value === false && group[0]!.__value === true;
      const known = group.find(({ __value }) => __value === value) ?? (isSwitchedOff ? group[0] : undefined);
      if (known) modifiers[name] = value;
      if (known ? !known.__passToProps : value === undefined) delete passed[name];
    }
    return createElement(Wrapped, { ...passed, className: className(modifiers, [props.className]) });
  };
}
