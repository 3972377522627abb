/*
 * Asks in a modal dialog whether to save a PDF instead of printing, and turns the answer into a
 * promise. The dialog only reports the wish to save and closes; `showPrintUnavailable` then runs
 * the caller's saving function and waits for it. The print hook returns this promise, so the print
 * job counts as running until the user has declined or saving has ended.
 */
import { Link, ModalFrame, modalStore, Typography } from "@zorvy/design-system";
import { initialState } from "@zorvy/desktop-ipc";
import { createMessages } from "@zorvy/i18n/react";

/**
 * The `<help>` tags must stay in each translation of `more`, because the dialog replaces them with
 * the link.
 */
const { t, Message } = createMessages({
  title: {
    ru: "Печать недоступна",
    en: "Printing isn’t available",
    tr: "Yazdırma kullanılamıyor",
    kk: "Басып шығару қолжетімсіз",
  },
  description: {
    ru: "Приложение не нашло принтер, на котором может печатать. Сохраните документ в PDF и напечатайте его из другой программы.",
    en: "The application has found no printer that it can use. Save the document as a PDF and print it from another program.",
    tr: "Uygulama kullanabileceği bir yazıcı bulamadı. Belgeyi PDF olarak kaydedip başka bir programdan yazdırın.",
    kk: "Қолданба пайдалана алатын принтер таппады. Құжатты PDF ретінде сақтап, басқа бағдарламадан басып шығарыңыз.",
  },
  more: {
    ru: "Подробнее — <help>в справке</help>.",
    en: "Learn more <help>in the help</help>.",
    tr: "Ayrıntılar <help>yardım sayfasında</help>.",
    kk: "Толығырақ — <help>анықтамада</help>.",
  },
  cancel: { ru: "Отмена", en: "Cancel", tr: "İptal", kk: "Бас тарту" },
  save_pdf: { ru: "Сохранить в PDF", en: "Export to PDF", tr: "PDF olarak kaydet", kk: "PDF ретінде сақтау" },
});

/** Offers to save a PDF if printing isn't possible. Resolves when the file is saved, or the user has declined. */
export async function showPrintUnavailable(savePDF: () => Promise<unknown>): Promise<void> {
  // A promise settles once, so the first of the two callbacks decides. Cancelling merely closes
  // the modal, which is why `false` has to come from `onHide`.
  const isWanted = await new Promise<boolean>((resolve) => {
    modalStore.openModal(<PrintUnavailableDialog onSavePDF={() => resolve(true)} />, { onHide: () => resolve(false) });
  });
  if (isWanted) await savePDF();
}

function PrintUnavailableDialog({ onSavePDF }: { onSavePDF(): void }) {
  // Without a help address, the sentence with the link is left out.
  const help = initialState().helpPages?.help;
  const save = () => {
    // This must come before closing: if `onHide` resolved the promise with `false` first, the wish
    // to save would be lost.
    onSavePDF();
    modalStore.closeModal();
  };
  return (
    <ModalFrame
      title={t("title")}
      testId="desktop-print-unavailable"
      buttons={[
        { text: t("cancel"), testId: "desktop-print-cancel", onClick: modalStore.closeModal },
        { text: t("save_pdf"), testId: "desktop-print-save-pdf", view: "brand", onClick: save },
      ]}
    >
      <Typography as="p">
        {t("description")} {help && <Message id="more" values={{ help: (text) => <Link href={help}>{text}</Link> }} />}
      </Typography>
    </ModalFrame>
  );
}
