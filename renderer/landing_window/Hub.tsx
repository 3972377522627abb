import { RecentList } from "./recent/RecentList.tsx";
import { Sidebar } from "./sidebar/Sidebar.tsx";

/** Ways to begin at the side, and the work of the last days beside them. */
export function Hub() {
  return (
    <div className="zrv-hub">
      <Sidebar />
      <RecentList />
    </div>
  );
}
