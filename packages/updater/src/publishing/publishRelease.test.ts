/*
 * Publishes several versions through a test feed and checks the manifests in its folder. The steps
 * build on each other, so their order matters.
 */
import { readdirSync, readFileSync } from "node:fs";
import { join } from "node:path";
import { expect, onTestFinished, test } from "vitest";
import { TestFeed } from "../testing/TestFeed.ts";

test("a feed keeps its releases unchanged and increments the version of each channel", async () => {
  const feed = await TestFeed.start();
  onTestFinished(() => feed.stop());
  const folder = join(feed.folder, "feed");
  const offered = (channel: string) => {
    const path = join(folder, "channels/public", channel, "debian/x64/manifest.json");
    const { metadataVersion, release } = JSON.parse(readFileSync(path, "utf8")).signed;
    return [metadataVersion, release.version, release.sha256];
  };
  await feed.publish("1.0.0", Buffer.from("old"));
  const [, , sha256] = offered("stable");
  await feed.publish("1.1.0", Buffer.from("new"));
  await expect(feed.publish("1.0.0", Buffer.from("other"))).rejects.toThrow("published already");
  // The 2 comes from the two successful publications; the refused one hasn't raised it.
  expect(offered("stable")).toEqual([2, "1.1.0", expect.any(String)]);
  await feed.publish("1.0.0", Buffer.from("old"), { channel: "beta" });
  // The new channel counts from 1, and the equal digest shows that the release manifest was reused
  // byte for byte.
  expect(offered("beta")).toEqual([1, "1.0.0", sha256]);
  expect(readdirSync(join(folder, "releases/public")).sort()).toEqual(["1.0.0", "1.1.0"]);
});
