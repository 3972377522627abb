import { type ComponentType, createElement } from "react";
import { classnames } from "./classnames.ts";
import { cn } from "./cn.ts";

/** Wrappers suit components of any kind, and hand on what they don't know. */
export type AnyComponent = ComponentType<any>;

/** What a wrapper tells `compose`, which makes one component of all that only add class names. */
export interface ModifierWrapper {
  (Wrapped: AnyComponent): AnyComponent;
  readonly __isSimple?: boolean;
  readonly __blockName?: string;
  readonly __mod?: string;
  readonly __value?: string | boolean;
  /** Whether the component below gets the property, too. */
  readonly __passToProps?: boolean;
}

interface ModifierOptions {
  readonly __passToProps: boolean;
  readonly __simple: boolean;
}

/**
 * Makes a wrapper that adds a modifier's class name to a component whose properties have its value; "*" stands for any.
 * `enhance` may make another component of it then.
 *
 *     const withViewBrand = withBemMod("Button2", { view: "brand" });
 */
export function withBemMod(
  blockName: string,
  modifiers: Readonly<Record<string, string | boolean>>,
  enhance?: ((Wrapped: AnyComponent) => AnyComponent) | ModifierOptions,
): ModifierWrapper {
  const entries = Object.entries(modifiers);
  const matches = (props: Record<string, unknown>) =>
    entries.every(([name, value]) => props[name] === value || (value === "*" && Boolean(props[name])));
  const named = Object.fromEntries(entries.filter(([, value]) => value !== "*"));

  const wrap = (Wrapped: AnyComponent): AnyComponent => {
    // Made when it is first needed, and kept, or React would begin anew below it each time.
    let enhanced: AnyComponent | undefined;
    let added: string | undefined;
    return (props) => {
      if (!matches(props)) return createElement(Wrapped, props);
      enhanced ??= typeof enhance === "function" ? enhance(Wrapped) : Wrapped;
      added ??= cn(blockName)(named);
      // The component adds the name of its block itself.
      const className = classnames(added, props.className).replace(`${blockName} `, "");
      return createElement(enhanced, { ...props, className: className === blockName ? props.className : className });
    };
  };
  const options = typeof enhance === "object" ? enhance : undefined;
  const isSimple = options?.__simple ?? (!enhance && entries.length === 1);
  if (!isSimple) return Object.assign(wrap, { __isSimple: false });
  const [__mod, __value] = entries[0]!;
  const __passToProps = options?.__passToProps ?? true;
  return Object.assign(wrap, { __isSimple: true, __blockName: blockName, __mod, __value, __passToProps });
}

/** Makes a wrapper that only adds a class name. Composed, it keeps its property from the component below. */
export function createClassNameModifier(
  blockName: string,
  modifiers: Readonly<Record<string, string | boolean>>,
): ModifierWrapper {
  return withBemMod(blockName, modifiers, { __passToProps: false, __simple: true });
}
