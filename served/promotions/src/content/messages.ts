/*
 * Holds the messages of the lead form in four languages and exports the `t` that looks them up by
 * key. The three "wrong" keys are chosen by the field rules in leadFields.ts, and useLeadForm.ts
 * asks for the others.
 */
import { createMessages } from "@zorvy/i18n";

/**
 * A renamed key must also change where it is passed to `t`, and in the `error` union of
 * `FieldKind`. Each translation of `consent` needs `{site}`, for which the form passes the page's
 * host.
 */
export const { t } = createMessages({
  wrongPhone: {
    ru: "Некорректный номер телефона",
    en: "Not a phone number",
    tr: "Geçersiz telefon numarası",
    kk: "Телефон нөмірі қате",
  },
  wrongEmail: { ru: "Некорректный email", en: "Not an email address", tr: "Geçersiz e-posta", kk: "Email қате" },
  wrongName: {
    ru: "Некорректное имя (минимум 2 символа, без цифр)",
    en: "Not a name (at least 2 characters, no digits)",
    tr: "Geçersiz ad (en az 2 karakter, rakamsız)",
    kk: "Аты қате (кемінде 2 таңба, цифрсыз)",
  },
  consent: {
    ru: "Отправляя форму, я соглашаюсь на обработку введённых данных оператором сервиса {site} для информационных и рекламных сообщений.",
    en: "By sending the form I agree that the operator of {site} processes what I have entered to send me information and advertising.",
    tr: "Formu göndererek, girdiğim verilerin {site} hizmetinin işletmecisi tarafından bilgilendirme ve reklam amacıyla işlenmesini kabul ediyorum.",
    kk: "Пішінді жібере отырып, енгізген деректерімді {site} сервисінің операторы ақпараттық және жарнамалық хабарлар үшін өңдейтініне келісемін.",
  },
  notSent: {
    ru: "Не удалось отправить данные из формы",
    en: "The form couldn’t be sent",
    tr: "Form gönderilemedi",
    kk: "Пішін жіберілмеді",
  },
  sendAgain: { ru: "Отправить ещё раз", en: "Send again", tr: "Yeniden gönder", kk: "Қайта жіберу" },
});
