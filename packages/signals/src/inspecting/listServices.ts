import { rootZone } from "../services/Zone.ts";

export interface ListedService {
  /** What the build calls the service, whose class may have lost its name. */
  id: number | undefined;
  className: string;
  instance: object;
}

/** The services that have an instance, in the order in which they got it. It creates none, and can be observed. */
export function listServices(): ListedService[] {
  return [...rootZone.services].flatMap((handler) => {
    const { instance } = rootZone.states.get(handler) ?? {};
    return instance ? [{ id: handler.id, className: instance.constructor.name, instance }] : [];
  });
}
