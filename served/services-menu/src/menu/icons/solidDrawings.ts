import contacts from "@phosphor-icons/core/assets/fill/address-book-fill.svg?raw";
import wiki from "@phosphor-icons/core/assets/fill/book-open-text-fill.svg?raw";
import staffWiki from "@phosphor-icons/core/assets/fill/books-fill.svg?raw";
import businessAssistant from "@phosphor-icons/core/assets/fill/briefcase-fill.svg?raw";
import calendar from "@phosphor-icons/core/assets/fill/calendar-dots-fill.svg?raw";
import whiteboard from "@phosphor-icons/core/assets/fill/chalkboard-simple-fill.svg?raw";
import messenger from "@phosphor-icons/core/assets/fill/chat-circle-dots-fill.svg?raw";
import legacyTracker from "@phosphor-icons/core/assets/fill/check-square-fill.svg?raw";
import drive from "@phosphor-icons/core/assets/fill/cloud-fill.svg?raw";
import roomBooking from "@phosphor-icons/core/assets/fill/door-open-fill.svg?raw";
import mail from "@phosphor-icons/core/assets/fill/envelope-simple-fill.svg?raw";
import Scrivo from "@phosphor-icons/core/assets/fill/file-text-fill.svg?raw";
import administration from "@phosphor-icons/core/assets/fill/gear-six-fill.svg?raw";
import support from "@phosphor-icons/core/assets/fill/headset-fill.svg?raw";
import staffPortal from "@phosphor-icons/core/assets/fill/house-fill.svg?raw";
import staffDirectory from "@phosphor-icons/core/assets/fill/identification-badge-fill.svg?raw";
import tracker from "@phosphor-icons/core/assets/fill/kanban-fill.svg?raw";
import automation from "@phosphor-icons/core/assets/fill/lightning-fill.svg?raw";
import forms from "@phosphor-icons/core/assets/fill/list-checks-fill.svg?raw";
import mailings from "@phosphor-icons/core/assets/fill/megaphone-fill.svg?raw";
import staffBlog from "@phosphor-icons/core/assets/fill/newspaper-fill.svg?raw";
import notes from "@phosphor-icons/core/assets/fill/notepad-fill.svg?raw";
import mailingLists from "@phosphor-icons/core/assets/fill/paper-plane-tilt-fill.svg?raw";
import extensions from "@phosphor-icons/core/assets/fill/puzzle-piece-fill.svg?raw";
import staffHelp from "@phosphor-icons/core/assets/fill/question-fill.svg?raw";
import assistant from "@phosphor-icons/core/assets/fill/sparkle-fill.svg?raw";
import cloudConsole from "@phosphor-icons/core/assets/fill/terminal-window-fill.svg?raw";
import mailContacts from "@phosphor-icons/core/assets/fill/user-list-fill.svg?raw";
import calls from "@phosphor-icons/core/assets/fill/video-camera-fill.svg?raw";
import type { ServiceId } from "../serviceLists.ts";

/** The icons of the services as filled shapes, in a view box of 256 × 256. */
export const solidDrawings: Readonly<Record<ServiceId, string>> = {
  assistant,
  businessAssistant,
  mail,
  drive,
  calendar,
  calls,
  notes,
  whiteboard,
  messenger,
  forms,
  tracker,
  wiki,
  administration,
  Scrivo,
  mailings,
  automation,
  contacts,
  staffWiki,
  mailContacts,
  staffDirectory,
  staffBlog,
  mailingLists,
  staffPortal,
  legacyTracker,
  staffHelp,
  roomBooking,
  cloudConsole,
  support,
  extensions,
};
