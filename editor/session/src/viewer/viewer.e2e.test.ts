/*
 * Runs the viewer inside a host page's frame and checks three outcomes: a document that can't be
 * edited, a redirect when preparation fails, and silence towards a foreign origin. One site and
 * one host serve all tests, so recorded calls and replaced answers carry over unless a test resets
 * them.
 */
import { whyNoWindows } from "@zorvy/desktop-shell/testing";
import { makeDocument } from "@zorvy/main/testing";
import { afterAll, beforeAll, describe, expect, test, vi } from "vitest";
import { FramedDocument, TestHost, TestSite } from "../testing/index.ts";

const ANNA = { id: 1, name: "Анна", canEdit: true };

// The suite needs windows, and is skipped where `whyNoWindows` gives a reason against them.
describe.skipIf(whyNoWindows())("a document in the frame of the viewer", () => {
  let site: TestSite;
  let host: TestHost;

  beforeAll(async () => {
    site = await TestSite.start();
    host = await TestHost.start(site);
  });
  afterAll(() => site.close());

  const share = (name: string) => {
    // Only this origin may embed the shared document. The port is taken from the running server.
    const hostOrigins = [`http://user1.localhost:${new URL(site.server.origin).port}`];
    return site.share(name, makeDocument(["Стороны"]), { profile: "viewer", hostOrigins });
  };

  test("is shown, and refuses edits", async () => {
    const window = await FramedDocument.of(await host.open(await share("договор.docx"), ANNA));
    await window.clickAt("Стороны|");
    await window.type("x");
    // Looks for the message that answers the key press before the text is compared.
    await window.find("[role=status], [role=alert]");
    expect(await window.text()).toBe("Стороны|¶");
    expect(host.asked).toContain("notifyReady");
  });

  test("goes back to the viewer when it can't be prepared", async () => {
    const redirect = (host.answers.idoraRedirect = vi.fn());
    const ready = site.server.answers.pollStatusPost;
    // Every status request now gets a failure, until the saved answer is put back below.
    site.server.answers.pollStatusPost = () => ({ status: { transformator: "FORBIDDEN" } });
    await host.open(await share("акт.docx"), ANNA);
    await expect.poll(() => redirect.mock.calls).toEqual([["forbidden", { initError: "TRANSFORMATOR_FAILED" }]]);
    site.server.answers.pollStatusPost = ready;
  });

  test("tells nothing to the page of another origin", async () => {
    // Earlier tests have left their calls here, and they would spoil the check for an empty list.
    host.asked.length = 0;
    // A subdomain of the permitted host is still another origin.
    const window = await host.open(await share("счёт.docx"), ANNA, "other.user1.localhost");
    const warnings: unknown[] = [];
    (await window.session()).on("Runtime.consoleAPICalled", ({ args }) =>
      warnings.push(...args.map(({ value }) => value)),
    );
    // The warning shows that the page has got as far as refusing. Without this wait, the empty
    // list could merely mean that nothing had happened yet.
    await expect.poll(() => warnings.join()).toContain("doesn't take the document back");
    expect(host.asked).toEqual([]);
  });
});
