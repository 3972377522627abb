import type { DialogButton, DialogEntry } from "@zorvy/utils";
import type { FileErrorCode } from "./FileErrorCode.ts";
import { isReadLike, isWriteLike } from "./FileErrorContext.ts";

const OPEN_FAILED = "Не удалось открыть файл";
const SAVE_FAILED = "Не удалось сохранить файл";
const ACCESS_DENIED = "Доступ ограничен настройками системы или другими пользователями";

const close: DialogButton = { role: "CANCEL", text: "Закрыть" };
const cancel: DialogButton = { role: "CANCEL", text: "Отмена" };
const understood: DialogButton = { role: "CANCEL", text: "Понятно" };
const saveAs: DialogButton = { role: "SAVE_AS", text: "Сохранить как" };

/** What the user is told about each failure of a file operation. */
const errorCatalogue: Readonly<Record<FileErrorCode, DialogEntry>> = {
  PERMISSION_DENIED_READ: { severity: "ERROR", title: OPEN_FAILED, description: ACCESS_DENIED, buttons: [close] },
  PERMISSION_DENIED_WRITE: { severity: "WARNING", title: SAVE_FAILED, description: ACCESS_DENIED, buttons: [cancel] },
  FILE_NOT_FOUND: {
    severity: "ERROR",
    title: "Файл не найден",
    description: "Возможно, файл удалили или переместили",
    buttons: [close],
  },
  FILE_ALREADY_EXISTS: {
    severity: "WARNING",
    title: "Имя занято",
    description: "Уже есть файл с таким названием — выберите другое имя или папку",
    buttons: [saveAs, cancel],
  },
  FILE_IS_DIRECTORY: {
    severity: "ERROR",
    title: "Не удалось открыть",
    description: "Выбрана папка, а не файл",
    buttons: [close],
  },
  FILE_IS_LOCKED: {
    severity: "WARNING",
    title: OPEN_FAILED,
    description: "Файл использует другая программа. Завершите использование и повторите попытку",
    buttons: [close],
  },
  FILE_CORRUPTED: {
    severity: "ERROR",
    title: "Файл повреждён",
    description: "Открыть его не получится",
    buttons: [close],
  },
  FILE_PASSWORD_PROTECTED: {
    severity: "ERROR",
    title: "Файл защищён паролем",
    description: "Откройте файл в другом приложении, снимите защиту сами или попросите владельца",
    buttons: [close],
  },
  FILE_TOO_LARGE: {
    severity: "WARNING",
    title: SAVE_FAILED,
    description: "Объём слишком большой",
    buttons: [cancel],
  },
  DISK_FULL: {
    severity: "WARNING",
    title: "Не хватает места на диске",
    description: "Уменьшите объём файла, удалите лишние с диска или выберите другое место для записи",
    buttons: [understood],
  },
  DISK_QUOTA_EXCEEDED: {
    severity: "WARNING",
    title: SAVE_FAILED,
    description: "Закончился доступный вам объём на диске — выберите другое место для записи",
    buttons: [saveAs, cancel],
  },
  PATH_TOO_LONG: {
    severity: "ERROR",
    title: "Путь слишком длинный",
    description: "Попробуйте переместить файл в другую папку",
    buttons: [saveAs, cancel],
  },
  INVALID_PATH: {
    severity: "WARNING",
    title: "Неверный путь к файлу",
    description: "Путь указан неправильно или ведёт в несуществующую папку",
    buttons: [saveAs, cancel],
  },
  READ_ERROR: { severity: "ERROR", title: OPEN_FAILED, description: "Возможно, он повреждён", buttons: [close] },
  WRITE_ERROR: {
    severity: "WARNING",
    title: SAVE_FAILED,
    description: "При сохранении возникла ошибка — попробуйте ещё раз",
    buttons: [saveAs, cancel],
  },
  TIMEOUT: {
    severity: "WARNING",
    title: "Превышено время ожидания",
    description: "Файл открывался слишком долго — попробуйте ещё раз",
    buttons: [understood],
  },
  UNSUPPORTED_FORMAT: {
    severity: "ERROR",
    title: OPEN_FAILED,
    description: "Такой формат не поддерживается",
    buttons: [close],
  },
  SYSTEM_ERROR: {
    severity: "ERROR",
    title: "Произошла ошибка",
    description: "Попробуйте перезапустить приложение",
    buttons: [cancel],
  },
  OUT_OF_MEMORY: {
    severity: "CRITICAL",
    title: "Недостаточно оперативной памяти",
    description: "Попробуйте закрыть другие приложения",
    buttons: [understood],
  },
  TOO_MANY_OPEN_FILES: {
    severity: "ERROR",
    title: "Открыто слишком много файлов",
    description: "Закройте лишние и попробуйте ещё раз",
    buttons: [understood],
  },
  OPERATION_TIMEOUT: {
    severity: "WARNING",
    title: "Операция прервана",
    description: "Выполнение заняло слишком много времени",
    buttons: [{ role: "PLAIN", text: "Попробовать снова" }, cancel],
  },
  UNKNOWN: { severity: "ERROR", title: "Неизвестная ошибка", description: "Попробуйте ещё раз", buttons: [cancel] },
};

/** The message for a failure. Where it can happen on opening and on saving alike, the title says which of them failed. */
export function fileErrorEntry(code: FileErrorCode, operation: string | undefined): DialogEntry {
  const entry = errorCatalogue[code];
  if (code !== "FILE_TOO_LARGE" && code !== "FILE_IS_LOCKED") return entry;
  if (isReadLike(operation)) return { ...entry, title: OPEN_FAILED };
  return isWriteLike(operation) ? { ...entry, title: SAVE_FAILED } : entry;
}
