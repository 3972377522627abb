import { rootZone } from "../services/Zone.ts";

export interface ListedService {
  /** The service's id from the build, because minified classes have no name. */
  id: number | undefined;
  className: string;
  instance: object;
}

/**
 * Returns the services that have an instance, in the order of their creation. Doesn't create any. The result is
 * observable.
 */
export function listServices(): ListedService[] {
  return [...rootZone.services].flatMap((handler) => {
    const { instance } = rootZone.states.get(handler) ?? {};
    return instance ? [{ id: handler.id, className: instance.constructor.name, instance }] : [];
  });
}
