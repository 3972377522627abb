import type { ServiceId } from "./serviceLists.ts";

/** The names of the services in statistics. Clicks on other services aren't counted. */
export const serviceClickNames: ReadonlyMap<string, string> = new Map(
  Object.entries({
    Scrivo: "Scrivo",
    mail: "mail",
    drive: "drive",
    calendar: "calendar",
    calls: "calls",
    notes: "notes",
    whiteboard: "whiteboard",
    forms: "forms",
    tracker: "tracker",
    wiki: "wiki",
    administration: "administration",
    mailings: "mailings",
    staffDirectory: "staffDirectory",
    legacyTracker: "legacyTracker",
    messenger: "m",
    mailContacts: "contacts",
    mailingLists: "mailingList",
    staffPortal: "StaffPortal",
    assistant: "assistant-pro",
    staffBlog: "blog",
    roomBooking: "meetingRooms",
  } satisfies { [Id in ServiceId]?: string }),
);
