import { RequestQueue } from "@zorvy/session-client";
import { service } from "@zorvy/signals";
import { sessionAppStore } from "./SessionAppStore.ts";

class PageRequestQueue extends RequestQueue {
  constructor() {
    super(sessionAppStore);
  }
}

/** Queues requests until the state of the web page allows them, and retries them if they fail. */
export const requestQueue = service(PageRequestQueue);
