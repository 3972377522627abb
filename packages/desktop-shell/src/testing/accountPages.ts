/*
 * Builds the HTML pages and the picture that the account service for tests responds with. All
 * pages go through one template, which inserts its title and content as they are, so each page
 * must escape the values it puts in.
 */
import { escapeXml } from "@zorvy/utils";

const page = (title: string, content: string) => `<!doctype html>
<html lang="ru">
<meta charset="utf-8">
<title>${title}</title>
<style>
  body { font: 15px/1.5 sans-serif; color: #222; max-width: 320px; margin: 80px auto; padding: 0 16px }
  h1 { font-size: 22px }
  label, button { display: block; width: 100%; margin-top: 12px }
  input, button { font: inherit; box-sizing: border-box; width: 100%; padding: 8px; border: 1px solid #bbb; border-radius: 6px }
  button { background: #fff }
  button.main { background: #2b62d9; border-color: #2b62d9; color: #fff }
  .problem { color: #b3261e }
  small { color: #666 }
</style>
<h1>${title}</h1>
${content}
</html>`;

/** The pages of the account service for tests. */
export const accountPages = {
  // The form has no action, so it is posted to its own address, whose path holds the id of the
  // sign-in. The fields must keep their names, because the service reads them. Enter presses the
  // first button, so "deny" is only sent when its own button is clicked.
  login: (name: string, problem = "") =>
    page(
      "Вход в аккаунт",
      `<form method="post">
        <label>Почта <input name="login" value="${escapeXml(name)}"></label>
        <label>Пароль <input name="password" type="password" autofocus></label>
        <p class="problem">${escapeXml(problem)}</p>
        <button class="main">Войти</button>
        <button name="deny" value="1">Отказать в доступе</button>
      </form>
      <p><small>Почта вида name@saml.example или name@oidc.example ведёт на страницу организации.</small></p>`,
    ),
  organisation: (returnAddress: string) =>
    page("Вход организации", `<a href="${escapeXml(returnAddress)}">Продолжить</a>`),
  problem: (text: string) => page("Ошибка", `<p class="problem">${escapeXml(text)}</p>`),
};

/**
 * The xmlns is required because the picture is served as a document of its own.
 */
export const testAvatar = `<svg xmlns="http://www.w3.org/2000/svg" width="200" height="200">
  <rect width="200" height="200" fill="#f2b8c6"/><circle cx="100" cy="78" r="38" fill="#fff"/>
  <ellipse cx="100" cy="190" rx="72" ry="62" fill="#fff"/></svg>`;
