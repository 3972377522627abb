import { ActionButton } from "../../controls/ActionButton.tsx";
import { openMain } from "../../file/fileFeature.ts";
import { SaveStateView } from "../../file/SaveStateView.tsx";
import { TitleInput } from "../../file/TitleInput.tsx";
import { ModeSelector } from "../../mode/ModeSelector.tsx";
import { Slot } from "../Slot.tsx";
import { MainMenu } from "./MainMenu.tsx";

/** The window's first row. */
export function Header() {
  const logo = document.querySelector<HTMLLinkElement>("link[rel=icon]")?.href;
  return (
    <>
      <ActionButton action={openMain} place="Header" icon={undefined} className="zrv-logo" tabIndex={-1}>
        <img src={logo} alt="" />
      </ActionButton>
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
