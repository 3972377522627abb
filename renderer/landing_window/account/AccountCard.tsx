import { Typography } from "@zorvy/design-system";
import type { ReactNode } from "react";
import { accountText } from "./messages.ts";

export interface AccountCardProps {
  title: string;
  description: string;
  /** How screen readers announce the card. */
  role?: "alert" | "status";
  /** The buttons, with the main one first. */
  children: ReactNode;
}

/** A centred message with buttons, for pages about the account. */
export function AccountCard({ title, description, role, children }: AccountCardProps) {
  return (
    <div className="zrv-account-card" role={role}>
      <Typography as="h1" typography="heading-lg">
        {title}
      </Typography>
      <Typography as="p" color="secondary">
        {description}
      </Typography>
      <div className="zrv-account-buttons">{children}</div>
    </div>
  );
}

/** A page about the account, which replaces the list of files. */
export function AccountPage({ children }: { children: ReactNode }) {
  return (
    <main className="zrv-account">
      <img src="/icon.svg" alt="" />
      {children}
      <Typography as="p" typography="body-sm-regular" color="secondary" className="zrv-account-footer">
        {accountText("footer")}
      </Typography>
    </main>
  );
}
