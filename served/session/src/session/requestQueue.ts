import { RequestQueue } from "@zorvy/session-client";
import { service } from "@zorvy/signals";
import { sessionAppStore } from "./SessionAppStore.ts";

class PageRequestQueue extends RequestQueue {
  constructor() {
    super(sessionAppStore);
  }
}

/** For requests that can wait until the page may make them, and are worth another attempt. */
export const requestQueue = service(PageRequestQueue);
