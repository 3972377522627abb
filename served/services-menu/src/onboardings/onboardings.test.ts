/*
 * Tests the rules of onboardingsService, and the counting of optOutOnboarding, with a fake clock
 * and mocked stores. The service is configured with a small table of its own instead of the real
 * ones. What was shown is kept in the `settings` map, which outlives the service, so `reload` can
 * recreate the service and find the stored state again. Tests change `host`, `page` and `cookie`
 * to switch conditions on and off.
 */
import { modalStore } from "@zorvy/design-system/core";
import { appStore, editorSettings, openEventService, userSettingsStore } from "@zorvy/editor-shared";
import { editingSession } from "@zorvy/session-editor";
import { observable, service } from "@zorvy/signals";
import { afterEach, beforeEach, expect, it, vi } from "vitest";
import { OPT_OUT_FLAG, onboardingsService } from "./OnboardingsService.ts";
import { optOutOnboarding } from "./OptOutOnboarding.ts";

const DAY = 86_400_000;
/**
 * Months start at 0 in `Date.UTC`, so this is noon on 5 October 2026.
 */
const NOON = Date.UTC(2026, 9, 5, 12);
const settings = observable.map<string, unknown>(undefined, { deep: false });
const host = observable({ isNew: false });
const page = observable({ isDocumentLoaded: true, isDraftMode: false });
let cookie: string;

/**
 * The end is 20 days away, later than the 14 days of the badge below, so the badge test measures
 * `showPeriod` and not the end date.
 */
const row = (flag: string, priority?: number) => ({ flag, priority, enabled: () => true, endDate: NOON + 20 * DAY });

beforeEach(() => {
  vi.useFakeTimers({ now: NOON });
  cookie = "";
  vi.stubGlobal("AppSettings", { profile: "web" });
  // A getter, so that a test can assign `cookie` later and the service reads the new value.
  vi.stubGlobal("document", {
    get cookie() {
      return cookie;
    },
  });
  // These objects are created once for the module, so what a test leaves in them has to be reset
  // here.
  settings.clear();
  host.isNew = false;
  page.isDraftMode = false;
  service.mock(appStore, page);
  service.mock(editingSession, observable({ requestPath: "a.docx", store: { sessionId: "1" } }) as object);
  service.mock(userSettingsStore, {
    isSettingsLoaded: true,
    isUserSettingsLoadError: false,
    getUserSettings: (key: string) => settings.get(key) as never,
    updateUserSetting: async (key: string, value: unknown) => !!settings.set(key, value),
  });
  // The callback runs again for each new instance, so the service has its table again after
  // `reload` has destroyed it.
  service.configure(onboardingsService, (onboardings) =>
    onboardings.configure(
      "onboardingDocument",
      [
        row("TEN", 10),
        row("TWENTY", 20),
        { ...row("BADGE"), showPeriod: 14, independent: true },
        { ...row("DRAFT_FIRST_USE", 100), enabled: () => page.isDraftMode },
      ],
      [{ ...row(OPT_OUT_FLAG), enabled: () => host.isNew }],
    ),
  );
});
afterEach(() => {
  service.destroy();
  vi.useRealTimers();
  vi.unstubAllGlobals();
});

/** Simulates reloading the web page. Returns the onboarding that is shown. */
function reload(now = Date.now()): string | null {
  // Destroying comes first: the access in the last line then creates an instance that knows only
  // the stored settings and starts at the new time.
  service.destroy(onboardingsService);
  vi.setSystemTime(now);
  return onboardingsService.onboardingToShow;
}

// Only TEN and TWENTY can appear here: the draft is off, and BADGE is independent. That is why
// nothing is left on the third day.
it("one onboarding is shown per day, each once, with the highest priority first", async () => {
  expect(onboardingsService.onboardingToShow).toBe("TWENTY");
  await onboardingsService.markAsShown("TWENTY");
  // Marking stores the date but doesn't hide the onboarding. It stays until it is closed.
  expect(onboardingsService.onboardingToShow).toBe("TWENTY");
  onboardingsService.closeOnboarding();
  // The first value comes from the instance that was closed, the second from a new one that has to
  // conclude from the stored date that today's onboarding was used up.
  expect([onboardingsService.onboardingToShow, reload()]).toEqual([null, null]);
  expect(reload(NOON + DAY)).toBe("TEN");
  await onboardingsService.markAsShown("TEN");
  expect(reload(NOON + 2 * DAY)).toBe(null);
});

it("an onboarding is hidden by a dialog and by blockers", () => {
  expect(onboardingsService.onboardingToShow).toBe("TWENTY");
  modalStore.openModal("?");
  expect(onboardingsService.onboardingToShow).toBe(null);
  // Being hidden by a dialog doesn't count as closing, so the same onboarding returns.
  modalStore.closeModal();
  expect(onboardingsService.onboardingToShow).toBe("TWENTY");
  onboardingsService.registerExclusiveUiBlocker(() => true);
  expect([onboardingsService.onboardingToShow, onboardingsService.canShow("TWENTY")]).toEqual([null, false]);
  // Blockers apply to the exclusive onboarding only; an independent badge isn't affected.
  expect(onboardingsService.canShow("BADGE")).toBe(true);
});

it("a badge disappears after its number of days", async () => {
  await onboardingsService.markAsShown("BADGE");
  // The period is half-open: one millisecond before 14 full days the badge is still there, and at
  // exactly 14 days it is gone.
  vi.setSystemTime(NOON + 14 * DAY - 1);
  expect(onboardingsService.canShow("BADGE")).toBe(true);
  vi.setSystemTime(NOON + 14 * DAY);
  expect(onboardingsService.canShow("BADGE")).toBe(false);
});

it("the onboarding for drafts is shown when a draft starts, after the current one is closed", () => {
  // A request is refused while the condition of the onboarding is false.
  expect(onboardingsService.requestOnboarding("DRAFT_FIRST_USE")).toBe(false);
  // Reading the property makes TWENTY the current onboarding. Without this, the draft's priority
  // of 100 would win as soon as the draft starts.
  void onboardingsService.onboardingToShow;
  page.isDraftMode = true;
  expect([onboardingsService.onboardingToShow, onboardingsService.requestOnboarding("DRAFT_FIRST_USE")]).toEqual([
    "TWENTY",
    true,
  ]);
  onboardingsService.closeOnboarding();
  // This is still the same day, so a requested onboarding isn't held back by the limit of one per
  // day.
  expect(onboardingsService.onboardingToShow).toBe("DRAFT_FIRST_USE");
});

it("a new user sees no other onboarding, and stored entries without an onboarding are deleted", async () => {
  // GONE has no row in the table and is deleted. TEN has one, so its old date has to survive.
  settings.set("onboardingDocument", { GONE: { shownDate: 1 }, TEN: { shownDate: 2 } });
  host.isNew = true;
  expect(reload()).toBe(OPT_OUT_FLAG);
  await onboardingsService.markAsShown(OPT_OUT_FLAG);
  const now = { shownDate: NOON };
  // Showing the opt-out onboarding also marks TWENTY and BADGE as shown now. DRAFT_FIRST_USE gets
  // no entry, so it can still appear when the user starts a draft.
  expect(settings.get("onboardingDocument")).toEqual({ TEN: { shownDate: 2 }, TWENTY: now, BADGE: now });
  // The common onboardings are stored under a key of their own, apart from those of the document
  // editor.
  expect(settings.get("onboarding")).toEqual({ [OPT_OUT_FLAG]: now });
});

it("all onboardings can be disabled with a cookie", () => {
  cookie = "a=b; disable-onboarding=true";
  expect([reload(), onboardingsService.canShow("BADGE")]).toEqual([null, false]);
  // The name of the cookie alone isn't enough: with an empty value, onboardings are shown.
  cookie = "disable-onboarding=";
  expect(reload()).toBe("TWENTY");
});

it("the onboarding for the previous editor is counted once, and so is how it is closed", () => {
  vi.stubGlobal("location", {});
  const counted: string[] = [];
  // `join` without an argument puts commas between the parts, which gives the strings expected
  // below.
  service.mock(openEventService, { count: (...path) => void counted.push(path.join()) });
  editorSettings.change({ showOptOutOnboarding: true });
  for (const _ of [1, 2]) optOutOnboarding.handleShown();
  for (const wasUnderstood of [false, true]) optOutOnboarding.handleClosed(wasUnderstood);
  expect(counted).toEqual([
    "Onboarding,Opt_out,Show,App_action",
    "Onboarding,Opt_out,Close,User_action",
    "Onboarding,Opt_out,Proceed,User_action",
  ]);
  expect(editorSettings.values.showOptOutOnboarding).toBe(false);
});
