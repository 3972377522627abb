import { DropdownMenu, type MenuEntries, type MenuItem, ToolbarButton } from "@zorvy/design-system";
import { appSettings } from "@zorvy/session-editor";
import { metrics, service } from "@zorvy/signals";
import { useEffect } from "react";
import { readInitData } from "./InitData.ts";
import { ServiceIcon } from "./icons/ServiceIcon.tsx";
import { addressOf, builtInEntries, CURRENT, ownEntries, type ServiceEntry } from "./menuEntries.ts";
import { t } from "./messages.ts";
import { smartServicesStore } from "./SmartServicesStore.ts";
import "./SmartServicesDropdown.css";

/** The logo, from which the menu of the services opens. */
export function SmartServicesDropdown() {
  // The user's own list should be there before the menu opens.
  useEffect(() => service.instantiate(smartServicesStore), []);
  const logo = <img src={document.querySelector<HTMLLinkElement>("link[rel=icon]")?.href} alt="" />;
  const trigger = (
    <ToolbarButton label={t("services")} className="zrv-logo">
      {logo}
    </ToolbarButton>
  );
  return <DropdownMenu trigger={trigger} items={menuItems} testId="services-menu" />;
}

/** Follows the user's own list. */
function menuItems(): MenuEntries {
  const settings = appSettings().services!.menu!;
  const { data } = smartServicesStore;
  const user = readInitData(data, settings.initData);
  const { entries, maximum } = data?.services ? ownEntries(data.services, user) : builtInEntries(user, settings);
  const items = entries.map(serviceItem);
  const rest = items.splice(maximum);
  if (rest.length) items.push({ itemKey: "more", label: t("more"), options: rest });
  const plan = user.managesPlan ? "manage_plan" : user.seesPlans && "upgrade_plan";
  const links = [plan && { label: t(plan), name: "plan" }, { label: t("all_services"), name: "allServices" }];
  return [
    { itemKey: "services", label: user.name, startSlot: user.logo && <OwnerLogo address={user.logo} />, items },
    {
      itemKey: "links",
      items: links.flatMap((link) => {
        const href = link && addressOf(link.name, user, settings);
        return href ? { itemKey: link.name, label: link.label, href } : [];
      }),
    },
  ];
}

function OwnerLogo({ address }: { address: string }) {
  return <img className="zrv-services-owner" src={address} alt="" referrerPolicy="no-referrer" />;
}

function serviceItem({ id, title, icon, href, target, colors }: ServiceEntry): MenuItem {
  return {
    itemKey: id,
    label: title,
    startSlot: <ServiceIcon id={id} icon={icon} />,
    href,
    // The frame of another page is no place for a third one.
    target: window === top ? target : "_blank",
    isDisabled: !href,
    current: id === CURRENT && (colors ?? true),
    attributes: { "data-service": id },
    onAction: () => metrics.count("services", id),
  };
}
