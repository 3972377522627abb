/*
 * Renders the logo button and the menu of services behind it. Settings, user and services are
 * derived afresh from `appSettings`, `editorSettings` and `smartServicesStore` whenever they are
 * needed, so the component keeps no copy that could become stale. A render passes them to the
 * components below through `GlobalBarContext`, and `menuItems` turns them into menu entries.
 * `menuContent` decides which list is shown, and both paths go through it, so the link to the
 * current service matches the visible list.
 */
import { FeatureFlagKey } from "@zorvy/constants";
import { DropdownMenu, type MenuEntries, type MenuItem, ToolbarButton } from "@zorvy/design-system";
import { actionTable, editorSettings, featureFlags, openEventService } from "@zorvy/editor-shared";
import { getLocale } from "@zorvy/i18n";
import { appSettings } from "@zorvy/session-editor";
import { service } from "@zorvy/signals";
import { observer } from "@zorvy/signals/react";
import { useEffect, useRef } from "react";
import { logBarError } from "../counter/logBarError.ts";
import { type GlobalBar, GlobalBarContext } from "./GlobalBarContext.ts";
import { globalBarLabel, translateLabel } from "./globalBarLabels.ts";
import { type MenuUser, readInitData } from "./InitData.ts";
import { Icon, isIcon } from "./icons/Icon.tsx";
import { ServiceIcon } from "./icons/ServiceIcon.tsx";
import {
  attachServiceIcons,
  CURRENT_SERVICE,
  type CustomService,
  getBuiltInEntries,
  type MenuServices,
  mapInitDataServices,
  type ServiceEntry,
  serviceAddress,
} from "./menuEntries.ts";
import { PlanOffer } from "./PlanOffer.tsx";
import { smartServicesStore } from "./SmartServicesStore.ts";
import { serviceClickNames } from "./serviceClickNames.ts";
import "./SmartServicesDropdown.css";

export interface SmartServicesDropdownProps {
  /** Called when a service is clicked, with its name for statistics. */
  onDropdownClick?: (name: string) => void;
  /**
   * Called when the menu opens. By default, "Open" is counted under the same path as the clicks.
   */
  onDropdownOpen?: () => void;
  /** Replaces all other lists, with the number of services that are visible at once. Only used by older web pages. */
  services?: readonly CustomService[];
  /**
   * Needed together with `services`: if it is absent or 0, `menuContent` ignores the given list.
   */
  maxServicesLength?: number;
  /** The built-in services that may be shown. By default, all. */
  allowedServices?: readonly string[];
}

/** A warning for the developers of web pages that still pass a list. */
const GIVEN_SERVICES =
  "[useServices] Использование пропа services не рекомендуется. Поддержка этого пропа скоро будет удалена.";

/**
 * The name goes last in the path: "Open" gives Navigation, Tandem, Open.
 */
const goToService = {
  name: "GoToService",
  tallyoPath: { Header: (name: string) => ["Navigation", "Tandem", name] },
};
const countInMenu = (name: string) => actionTable.count(goToService, "Header", { specialTallyoNameForVoid: name });

/** The logo, which opens the menu of services. */
export const SmartServicesDropdown = observer((props: SmartServicesDropdownProps) => {
  // The default for opening calls `countInMenu` directly, so a page that replaces only
  // `onDropdownClick` still has its openings counted here.
  const { onDropdownClick = countInMenu, onDropdownOpen = () => countInMenu("Open") } = props;
  // Loads the user's own list before the menu is opened.
  useEffect(() => service.instantiate(smartServicesStore), []);
  // A page may pass a new array on each render, which runs the effect below again. The ref
  // outlives renders, so the warning is still logged once per mounted component.
  const isReported = useRef(false);
  useEffect(() => {
    if (!props.services || isReported.current) return;
    isReported.current = true;
    logBarError(GIVEN_SERVICES);
  }, [props.services]);
  // The logo is the icon of the page itself. If the page has no such link, the image has no `src`.
  const logo = <img src={document.querySelector<HTMLLinkElement>("link[rel=icon]")?.href} alt="" />;
  const trigger = (
    <ToolbarButton label={translateLabel("services")} className="zrv-logo">
      {logo}
    </ToolbarButton>
  );
  return (
    <GlobalBarContext value={globalBar(props)}>
      <DropdownMenu
        trigger={trigger}
        items={() => menuItems(props, onDropdownClick)}
        onOpen={onDropdownOpen}
        width={featureFlags.isOn(FeatureFlagKey.SMART_SERVICES_DROPDOWN) ? 240 : undefined}
        testId="services-menu"
      />
    </GlobalBarContext>
  );
});

/** Returns the operator's settings for the menu, with the domain of the user's region if the host has provided it. */
function menuSettings() {
  // The `!` marks are a precondition: the component is for installations whose settings have
  // `services.menu`.
  const settings = appSettings().services!.menu!;
  // `??` skips only null and undefined, so even an empty `tld` takes precedence over the
  // operator's domain.
  const domain = editorSettings.values.tld ?? settings.domain;
  return domain === undefined ? settings : { ...settings, domain };
}

function menuUser(): MenuUser {
  const settings = menuSettings();
  // The flag is only a fallback for a host that says nothing: if the host sends `isB2b: false`,
  // that stays false even with the flag on.
  const { isB2b = featureFlags.isOn(FeatureFlagKey.FORCE_B2B), isLumokoTeamSSO } = editorSettings.values;
  return readInitData(smartServicesStore.data, settings.initData, { ...settings, isB2b, isLumokoTeamSSO });
}

function globalBar(props: SmartServicesDropdownProps): GlobalBar {
  const settings = menuSettings();
  const { entries, source } = menuContent(props);
  // The address in the visible list comes first. If it is missing or empty, one is computed, but
  // only for a list from the server; otherwise the link is "/".
  const listed = entries.find(({ id }) => id === CURRENT_SERVICE)?.href;
  return {
    countTallyo: (...path) => openEventService.count(...path),
    currentService: CURRENT_SERVICE,
    currentServiceLink:
      listed || (source === "initData" && serviceAddress(CURRENT_SERVICE, menuUser(), settings)) || "/",
    calendarDay: new Date().getDate(),
    onMorePopupChangeVisibility() {},
    baseTabIndex: 0,
    timeZone: Intl.DateTimeFormat().resolvedOptions().timeZone,
    serviceWrapLevel: 0,
    // Throws for a key that `texts` lacks, because `globalBarLabel` asserts it.
    getI18nFn: (key) => globalBarLabel(getLocale(), key),
    lang: getLocale(),
    linkFromPrefix: "",
    tld: settings.domain ?? "",
    popupTheme: undefined,
    preventAnimation: false,
    initData: smartServicesStore.data ?? {},
    reportError: logBarError,
  };
}

/** Returns the current services. Observable. */
function menuContent({ services, maxServicesLength, allowedServices }: SmartServicesDropdownProps): MenuServices {
  const { data } = smartServicesStore;
  if (services && maxServicesLength) return attachServiceIcons(services, maxServicesLength);
  // The store keeps data only if its list has at least one service, so an empty response leads to
  // the built-in entries below.
  if (data?.services) return mapInitDataServices(data.services, menuUser());
  // `allowedServices` narrows only this list, not a given one or the server's.
  return getBuiltInEntries(menuUser(), menuSettings(), allowedServices);
}

function menuItems(props: SmartServicesDropdownProps, onClick: (name: string) => void): MenuEntries {
  const settings = menuSettings();
  const user = menuUser();
  const { entries, maximum } = menuContent(props);
  const items = entries.map((entry) => serviceItem(entry, onClick));
  // `splice` shortens `items` and returns what it cut off. With 12 entries and a maximum of 9, 9
  // stay and 3 move under "more"; with 9 or fewer, `rest` is empty and there is no "more".
  const rest = items.splice(maximum);
  if (rest.length) items.push({ itemKey: "more", label: translateLabel("more"), options: rest });
  // Managing the plan takes precedence over the offer of a better one. If neither applies, the
  // value is falsy and the link is dropped below.
  const plan = user.managesPlan ? "manage_tariff" : user.seesPlans && "upgrade_tariff";
  const links = [
    plan && { label: <PlanOffer text={translateLabel(plan)} isAnimated={user.animatesPlans} />, name: "plan" },
    { label: translateLabel("allServices"), name: "allServices" },
  ];
  return [
    { itemKey: "services", label: user.name, startSlot: user.logo && <OwnerLogo address={user.logo} />, items },
    {
      itemKey: "links",
      items: links.flatMap((link) => {
        // A link disappears both when it doesn't apply to the user and when no address is known
        // for it.
        const href = link && serviceAddress(link.name, user, settings);
        return href ? { itemKey: link.name, label: link.label, href } : [];
      }),
    },
  ];
}

/**
 * The logo may be on another host, which isn't told the address of the page.
 */
function OwnerLogo({ address }: { address: string }) {
  return <img className="zrv-services-owner" src={address} alt="" referrerPolicy="no-referrer" />;
}

/**
 * An entry without an address stays visible but disabled. The current service is marked unless its
 * `colors` is given and falsy.
 */
function serviceItem(
  { id, title, icon = "", href, target, colors }: ServiceEntry,
  onClick: (name: string) => void,
): MenuItem {
  // A service without a name in this table gets no `onAction`: its link works, but the click isn't
  // reported.
  const clickName = serviceClickNames.get(id);
  return {
    itemKey: id,
    label: title,
    startSlot: isIcon(icon) ? <Icon icon={icon} className="tessel-icon" /> : <ServiceIcon serviceKey={id} />,
    href,
    // A web page in a frame must not navigate to another service.
    target: window === top ? target : "_blank",
    isDisabled: !href,
    current: id === CURRENT_SERVICE && (colors ?? true),
    attributes: { "data-service": id },
    ...(clickName && { onAction: () => onClick(clickName) }),
  };
}
