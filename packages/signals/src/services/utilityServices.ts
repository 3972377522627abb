import { FlowScheduler, IdGenerator } from "@zorvy/utils";
import { service } from "./service.ts";

/** Generates the ids of document nodes. */
export const idGenerator = service(IdGenerator);

/** Runs long tasks in slices, so that the program stays responsive. */
export const flowScheduler = service(
  class extends FlowScheduler {
    init() {
      return () => this.destroy();
    }
  },
);
