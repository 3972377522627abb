/**
 * Returns the command that the update coordinator runs as the administrator. It must be a separate file, because the
 * system identifies the action by its path.
 */
export function installCommandText(name: string): string {
  const home = `/opt/${name}`;
  return `#!/bin/sh\nexec ${home}/node ${home}/dist/resources/updater/install-helper\n`;
}

/**
 * Returns the script that runs when the package is removed. It deletes packages that an interrupted update has left.
 */
export function cleanUpText(name: string): string {
  return `#!/bin/sh\ncase "$1" in remove | purge) rm -rf /var/lib/${name} ;; esac\n`;
}

/** Returns the policy with the texts of the password dialog. */
export function installPolicyText(name: string, title: string): string {
  return `<?xml version="1.0" encoding="UTF-8"?>
<!DOCTYPE policyconfig PUBLIC "-//freedesktop//DTD PolicyKit Policy Configuration 1.0//EN"
 "http://www.freedesktop.org/standards/PolicyKit/1/policyconfig.dtd">
<policyconfig>
  <action id="${name}.install-update">
    <icon_name>${name}</icon_name>
    <description>Install an update of ${title}</description>
    <message>A password is needed to install the update of ${title}</message>
    <message xml:lang="ru">Чтобы установить обновление ${title}, нужен пароль</message>
    <message xml:lang="tr">${title} güncellemesini yüklemek için parola gerekiyor</message>
    <message xml:lang="kk">${title} жаңартуын орнату үшін құпиясөз қажет</message>
    <defaults>
      <allow_any>auth_admin</allow_any>
      <allow_inactive>auth_admin</allow_inactive>
      <allow_active>auth_admin</allow_active>
    </defaults>
    <annotate key="org.freedesktop.policykit.exec.path">/opt/${name}/install-update</annotate>
  </action>
</policyconfig>
`;
}
