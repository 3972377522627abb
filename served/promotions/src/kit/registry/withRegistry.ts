import { createContext, createElement, type ReactNode, useContext, useState } from "react";
import type { AnyComponent } from "../bem/withBemMod.ts";
import type { Registry } from "./Registry.ts";

type Registries = Readonly<Record<string, Registry<any>>>;

export const registryContext = createContext<Registries>({});

/**
 * Provides the parts of registries to a component and its descendants. Parts of an outer registry with the same id take
 * precedence, unless the inner one isn't overridable.
 */
export function withRegistry(...registries: readonly Registry<any>[]) {
  return (Wrapped: AnyComponent): AnyComponent =>
    (props) => {
      const outer = useContext(registryContext);
      const [value] = useState(() => join(outer, registries));
      return createElement(registryContext, { value }, createElement(Wrapped, props));
    };
}

function join(outer: Registries, registries: readonly Registry<any>[]): Registries {
  const joined: Record<string, Registry<any>> = { ...outer };
  for (const registry of registries) {
    const existing = joined[registry.id];
    if (!existing) joined[registry.id] = registry;
    else joined[registry.id] = registry.overridable ? registry.merge(existing) : existing.merge(registry);
  }
  return joined;
}

export const useRegistries = () => useContext(registryContext);

/** Returns the parts of a block by name. Empty if there is no registry for the block. */
export function useComponentRegistry(id: string): Readonly<Record<string, any>> {
  return useRegistries()[id]?.snapshot() ?? {};
}
export const useRegistry = useComponentRegistry;

/** Like `useComponentRegistry`, for class components. */
export function ComponentRegistryConsumer(props: {
  readonly id: string;
  readonly children: (entities: Readonly<Record<string, any>>) => ReactNode;
}) {
  return props.children(useComponentRegistry(props.id));
}
export const RegistryConsumer = ComponentRegistryConsumer;
