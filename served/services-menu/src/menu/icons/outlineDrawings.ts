import contacts from "@phosphor-icons/core/assets/regular/address-book.svg?raw";
import wiki from "@phosphor-icons/core/assets/regular/book-open-text.svg?raw";
import staffWiki from "@phosphor-icons/core/assets/regular/books.svg?raw";
import businessAssistant from "@phosphor-icons/core/assets/regular/briefcase.svg?raw";
import calendar from "@phosphor-icons/core/assets/regular/calendar-dots.svg?raw";
import whiteboard from "@phosphor-icons/core/assets/regular/chalkboard-simple.svg?raw";
import messenger from "@phosphor-icons/core/assets/regular/chat-circle-dots.svg?raw";
import legacyTracker from "@phosphor-icons/core/assets/regular/check-square.svg?raw";
import drive from "@phosphor-icons/core/assets/regular/cloud.svg?raw";
import roomBooking from "@phosphor-icons/core/assets/regular/door-open.svg?raw";
import mail from "@phosphor-icons/core/assets/regular/envelope-simple.svg?raw";
import Scrivo from "@phosphor-icons/core/assets/regular/file-text.svg?raw";
import administration from "@phosphor-icons/core/assets/regular/gear-six.svg?raw";
import support from "@phosphor-icons/core/assets/regular/headset.svg?raw";
import staffPortal from "@phosphor-icons/core/assets/regular/house.svg?raw";
import staffDirectory from "@phosphor-icons/core/assets/regular/identification-badge.svg?raw";
import tracker from "@phosphor-icons/core/assets/regular/kanban.svg?raw";
import automation from "@phosphor-icons/core/assets/regular/lightning.svg?raw";
import forms from "@phosphor-icons/core/assets/regular/list-checks.svg?raw";
import mailings from "@phosphor-icons/core/assets/regular/megaphone.svg?raw";
import staffBlog from "@phosphor-icons/core/assets/regular/newspaper.svg?raw";
import notes from "@phosphor-icons/core/assets/regular/notepad.svg?raw";
import mailingLists from "@phosphor-icons/core/assets/regular/paper-plane-tilt.svg?raw";
import extensions from "@phosphor-icons/core/assets/regular/puzzle-piece.svg?raw";
import staffHelp from "@phosphor-icons/core/assets/regular/question.svg?raw";
import assistant from "@phosphor-icons/core/assets/regular/sparkle.svg?raw";
import cloudConsole from "@phosphor-icons/core/assets/regular/terminal-window.svg?raw";
import mailContacts from "@phosphor-icons/core/assets/regular/user-list.svg?raw";
import calls from "@phosphor-icons/core/assets/regular/video-camera.svg?raw";
import type { ServiceId } from "../serviceLists.ts";

/** The icons of the services as outlines. */
export const outlineDrawings: Readonly<Record<ServiceId, string>> = {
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
