import type { DrivenWindow } from "@zorvy/main/testing";

/** Turns the network of a web page on or off. Doesn't affect its service worker. */
export async function switchNetwork(isOnline: boolean, ...windows: DrivenWindow[]): Promise<void> {
  const conditions = { offline: !isOnline, latency: 0, downloadThroughput: -1, uploadThroughput: -1 };
  for (const window of windows) {
    const session = await window.session();
    await session.ask("Network.enable");
    await session.ask("Network.emulateNetworkConditions", conditions);
  }
}

/** Ends a web page like a killed process, without running any of its handlers. */
export async function killWindow(window: DrivenWindow): Promise<void> {
  const session = await window.session();
  session.ask("Page.crash").catch(() => {});
  await window.close();
}

/** Returns a script that checks whether the stored edits of the web page contain `text`. */
export const isStored = (text: string) => `new Promise((resolve) => {
  indexedDB.open("zorvy-offline-4").onsuccess = ({ target: { result: database } }) => {
    database.transaction("documents").objectStore("documents").getAll().onsuccess = ({ target: { result } }) => {
      database.close();
      resolve(JSON.stringify(result.map(({ edits }) => edits)).includes('${text}'));
    };
  };
})`;
