import { type ComponentType, createElement } from "react";
import { classnames } from "./classnames.ts";
import { cn } from "./cn.ts";

/** Wrappers accept components with any props, and pass on unknown ones. */
export type AnyComponent = ComponentType<any>;

/** A higher-order component. Its properties let `compose` combine all wrappers that only add class names. */
export interface ModifierWrapper {
  (Wrapped: AnyComponent): AnyComponent;
  readonly __isSimple?: boolean;
  readonly __blockName?: string;
  readonly __mod?: string;
  readonly __value?: string | boolean;
  /** Whether the property is also passed to the wrapped component. */
  readonly __passToProps?: boolean;
}

interface ModifierOptions {
  readonly __passToProps: boolean;
  readonly __simple: boolean;
}

/**
 * Creates a wrapper that adds a modifier's class name if the component's props have its value. "*" matches any value.
 * `enhance` can wrap the component further in that case.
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
    // Created once, because React would remount a new component with each render.
    let enhanced: AnyComponent | undefined;
    let added: string | undefined;
    return (props) => {
      if (!matches(props)) return createElement(Wrapped, props);
      enhanced ??= typeof enhance === "function" ? enhance(Wrapped) : Wrapped;
      added ??= cn(blockName)(named);
      // The component itself adds the name of its block.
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

/**
 * Creates a wrapper that only adds a class name. When it is composed with others, its property isn't passed to the
 * wrapped component.
 */
export function createClassNameModifier(
  blockName: string,
  modifiers: Readonly<Record<string, string | boolean>>,
): ModifierWrapper {
  return withBemMod(blockName, modifiers, { __passToProps: false, __simple: true });
}
