import type { DrivenWindow } from "@zorvy/main/testing";

/** Uses the browser's own switch for a page. Its service worker goes on as before. */
export async function switchNetwork(isOnline: boolean, ...windows: DrivenWindow[]): Promise<void> {
  const conditions = { offline: !isOnline, latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
  for (const window of windows) {
    const session = await window.session();
    await session.ask("Network.enable");
    await session.ask("Network.emulateNetworkConditions", conditions);
  }
}

/** Ends a page as when its process is killed: nothing of it runs any more. */
export async function kill(window: DrivenWindow): Promise<void> {
  const session = await window.session();
  session.ask("Page.crash").catch(() => {});
  await window.close();
}

/** Tells a page to look for something that was typed in the edits that outlive it. */
export const isStored = (text: string) => `new Promise((resolve) => {
  indexedDB.open("zorvy-offline-4").onsuccess = ({ target: { result: database } }) => {
    database.transaction("documents").objectStore("documents").getAll().onsuccess = ({ target: { result } }) => {
      database.close();
      resolve(JSON.stringify(result.map(({ edits }) => edits)).includes('${text}'));
    };
  };
})`;
