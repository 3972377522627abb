import { actionTable } from "../../actions/ActionTable.ts";
import { ActionButton } from "../../controls/ActionButton.tsx";
import { openMain } from "../../file/fileFeature.ts";
import { SaveStateView } from "../../file/SaveStateView.tsx";
import { TitleInput } from "../../file/TitleInput.tsx";
import { ModeSelector } from "../../mode/ModeSelector.tsx";
import { Slot } from "../Slot.tsx";
import { MainMenu } from "./MainMenu.tsx";

/** The window's first row. */
export function Header() {
  const logo = <img src={document.querySelector<HTMLLinkElement>("link[rel=icon]")?.href} alt="" />;
  return (
    <>
      {actionTable.actions.includes(openMain) ? (
        <ActionButton action={openMain} place="Header" icon={undefined} className="zrv-logo" tabIndex={-1}>
          {logo}
        </ActionButton>
      ) : (
        <span className="zrv-logo">{logo}</span>
      )}
      <MainMenu />
      <div className="zrv-file">
        <TitleInput />
        <SaveStateView />
      </div>
      <Slot name="headerRight" />
      <ModeSelector />
    </>
  );
}
