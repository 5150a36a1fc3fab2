/**
 * Keeps the server's refusals in one table, from code to HTTP status and wording in four
 * languages, and finds a code for an answer that brings only a status. The rows are checked for
 * their shape but keep their own keys, and from these the type of all codes is derived. The
 * exported view then promises a row for each such code. Going back from a status, the rows are
 * searched in the order in which they are written and the first match wins, so the order of the
 * table is part of its behaviour and not just a matter of layout.
 */
interface Row {
  /**
   * Codes may share a status, and `refusalOfStatus` then takes the row that stands first: 403
   * gives FORBIDDEN, not CROSS_SITE or DRAWING_CLOSED, and 503 gives BUSY. A row put above these
   * with the same status would change that answer. A status that no row has falls back by its
   * size: 418 becomes REQUEST_FAIL, 504 becomes FAILED.
   */
  status: number
  /** Names in braces are filled in from what the refusal is about. */
  en: string
  /**
   * The names in braces are the same in all four languages and are not translated, since they are
   * keys for the values. What a key means depends on the row: `{name}` is the name that was asked
   * for in NAME_TAKEN, but the person who is editing in BLOCK_LOCKED.
   */
  cn: string
  tw: string
  ru: string
}

/** Everything with which the server says no, by the code that it sends. Pages tell it in the user's language. */
const table = {
  // ----- who asks -----
  UNAUTHORIZE: {
    status: 401,
    en: 'Sign in first.',
    cn: '请先登录。',
    tw: '請先登入。',
    ru: 'Сначала войдите в систему.',
  },
  FORBIDDEN: {
    status: 403,
    en: 'You may not do this.',
    cn: '您无权执行此操作。',
    tw: '您無權執行此操作。',
    ru: 'У вас нет на это права.',
  },
  CROSS_SITE: {
    status: 403,
    en: 'Another site may not change anything here.',
    cn: '其他网站不得在此进行更改。',
    tw: '其他網站不得在此進行變更。',
    ru: 'Другой сайт не может здесь ничего менять.',
  },
  DRAWING_CLOSED: {
    status: 403,
    en: 'You may not open this drawing.',
    cn: '您无权打开此图纸。',
    tw: '您無權開啟此圖紙。',
    ru: 'Вам нельзя открыть этот чертёж.',
  },
  DRAWING_READ_ONLY: {
    status: 403,
    en: 'You may not change this drawing.',
    cn: '您无权修改此图纸。',
    tw: '您無權修改此圖紙。',
    ru: 'Вам нельзя изменять этот чертёж.',
  },
  NOT_YOURS: {
    status: 403,
    en: 'This belongs to somebody else.',
    cn: '此内容属于其他用户。',
    tw: '此內容屬於其他使用者。',
    ru: 'Это принадлежит другому пользователю.',
  },
  TOO_MANY_TRIES: {
    status: 429,
    en: 'Too many wrong passwords. Try again in {seconds} seconds.',
    cn: '密码错误次数过多，请在 {seconds} 秒后重试。',
    tw: '密碼錯誤次數過多，請在 {seconds} 秒後重試。',
    ru: 'Слишком много неверных паролей. Повторите через {seconds} с.',
  },

  // ----- what isn't there -----
  NOT_FOUND: {
    status: 404,
    en: 'This does not exist any more.',
    cn: '该内容已不存在。',
    tw: '該內容已不存在。',
    ru: 'Этого больше нет.',
  },
  DRAWING_NOT_FOUND: {
    status: 404,
    en: 'There is no such drawing.',
    cn: '没有此图纸。',
    tw: '沒有此圖紙。',
    ru: 'Такого чертежа нет.',
  },
  FILE_NOT_FOUND: {
    status: 404,
    en: 'There is no such file.',
    cn: '没有此文件。',
    tw: '沒有此檔案。',
    ru: 'Такого файла нет.',
  },
  ACCOUNT_NOT_FOUND: {
    status: 404,
    en: 'There is no account "{account}".',
    cn: '没有账号“{account}”。',
    tw: '沒有帳號「{account}」。',
    ru: 'Учётной записи «{account}» нет.',
  },
  REVISION_NOT_KEPT: {
    status: 410,
    en: 'The drawing has changed too much since. Load it anew.',
    cn: '图纸此后变动过多，请重新加载。',
    tw: '圖紙此後變動過多，請重新載入。',
    ru: 'С тех пор чертёж слишком изменился. Загрузите его заново.',
  },

  // ----- what doesn't fit -----
  REQUEST_FAIL: {
    status: 400,
    en: 'The server does not understand this request.',
    cn: '服务器无法理解此请求。',
    tw: '伺服器無法理解此請求。',
    ru: 'Сервер не понимает этот запрос.',
  },
  BAD_RECORD: {
    status: 422,
    en: 'This would damage the drawing and was not stored.',
    cn: '此内容会损坏图纸，未予保存。',
    tw: '此內容會損壞圖紙，未予儲存。',
    ru: 'Это повредило бы чертёж и не сохранено.',
  },
  BAD_SETTING: {
    status: 422,
    en: 'This setting cannot be read and was not stored.',
    cn: '此设置无法读取，未予保存。',
    tw: '此設定無法讀取，未予儲存。',
    ru: 'Эту настройку нельзя прочесть, она не сохранена.',
  },
  NOT_A_WORKBOOK: {
    status: 400,
    en: 'This file is no Excel workbook.',
    cn: '此文件不是 Excel 工作簿。',
    tw: '此檔案不是 Excel 活頁簿。',
    ru: 'Этот файл не является книгой Excel.',
  },
  BAD_MODEL: {
    status: 422,
    en: 'This is no GLB, OBJ or STL file.',
    cn: '此文件不是 GLB、OBJ 或 STL 文件。',
    tw: '此檔案不是 GLB、OBJ 或 STL 檔案。',
    ru: 'Это не файл GLB, OBJ или STL.',
  },
  BAD_NAME: {
    status: 422,
    en: 'A name has 1 to {most} letters.',
    cn: '名称须为 1 至 {most} 个字符。',
    tw: '名稱須為 1 至 {most} 個字元。',
    ru: 'Имя содержит от 1 до {most} букв.',
  },
  SHORT_PASSWORD: {
    status: 400,
    en: 'A password has at least 8 characters.',
    cn: '密码至少 8 个字符。',
    tw: '密碼至少 8 個字元。',
    ru: 'В пароле не менее 8 символов.',
  },
  NAME_TAKEN: {
    status: 409,
    en: 'The name "{name}" is taken.',
    cn: '名称“{name}”已被使用。',
    tw: '名稱「{name}」已被使用。',
    ru: 'Имя «{name}» уже занято.',
  },
  BLOCK_LOCKED: {
    status: 409,
    en: '{name} is editing this block.',
    cn: '{name} 正在编辑此块。',
    tw: '{name} 正在編輯此圖塊。',
    ru: 'Этот блок редактирует {name}.',
  },
  UNKNOWN_OBJECT: {
    status: 422,
    en: 'The drawing has no object "{id}".',
    cn: '图纸中没有对象“{id}”。',
    tw: '圖紙中沒有物件「{id}」。',
    ru: 'В чертеже нет объекта «{id}».',
  },
  TOO_LARGE: {
    status: 413,
    en: 'This is too large for the server.',
    cn: '内容过大，服务器无法接收。',
    tw: '內容過大，伺服器無法接收。',
    ru: 'Это слишком велико для сервера.',
  },

  HEAVY_PICTURE: {
    status: 422,
    en: 'This picture repeats its parts so often that no page could show it.',
    cn: '此图片重复其组成部分过多，页面无法显示。',
    tw: '此圖片重複其組成部分過多，頁面無法顯示。',
    ru: 'Эта картинка повторяет свои части столько раз, что её не покажет ни одна страница.',
  },
  TOO_MANY: {
    status: 409,
    en: 'The server keeps at most {most} of these. Delete some first.',
    cn: '服务器最多保存 {most} 项，请先删除一些。',
    tw: '伺服器最多保存 {most} 項，請先刪除一些。',
    ru: 'Сервер хранит не более {most} таких записей. Сначала удалите лишние.',
  },

  // ----- what the server can't do -----
  FAILED: {
    status: 500,
    en: 'The server failed.',
    cn: '服务器出错。',
    tw: '伺服器發生錯誤。',
    ru: 'Ошибка сервера.',
  },
  NOT_AVAILABLE: {
    status: 501,
    en: 'This server does not offer this.',
    cn: '此服务器不提供该功能。',
    tw: '此伺服器不提供該功能。',
    ru: 'Этот сервер такого не умеет.',
  },
  BUSY: {
    status: 503,
    en: 'The server is busy. Try again in a moment.',
    cn: '服务器繁忙，请稍后重试。',
    tw: '伺服器忙碌，請稍後重試。',
    ru: 'Сервер занят. Повторите чуть позже.',
  },
  NO_CHECK_SERVICE: {
    status: 503,
    en: 'This server has no service that checks drawings.',
    cn: '此服务器未配置图纸审查服务。',
    tw: '此伺服器未設定圖紙審查服務。',
    ru: 'На этом сервере нет службы проверки чертежей.',
  },
  CHECK_SERVICE_FAILED: {
    status: 502,
    en: 'The service that checks drawings did not answer.',
    cn: '图纸审查服务没有响应。',
    tw: '圖紙審查服務沒有回應。',
    ru: 'Служба проверки чертежей не ответила.',
  },
  NO_ROOM: {
    status: 507,
    en: 'The disk of the server is full.',
    cn: '服务器磁盘已满。',
    tw: '伺服器磁碟已滿。',
    ru: 'Диск сервера заполнен.',
  },
} satisfies Record<string, Row>

/**
 * This is a union of the exact keys, which works because the table is checked with `satisfies`.
 * Annotated as `Record<string, Row>` it would have lost its keys, and any string would pass as a
 * code. A new row extends the union by itself; a renamed one makes typed uses of the old code fail
 * to compile.
 */
export type RefusalCode = keyof typeof table
/**
 * The same object as `table`, not a copy, so its keys keep the written order on which
 * `refusalOfStatus` relies. Looking up a `RefusalCode` gives a plain `Row` without a check for
 * undefined. `Readonly` holds for the compiler only, and for whole rows, not for the fields in
 * them.
 */
export const refusals: Readonly<Record<RefusalCode, Row>> = table

/** The code of an answer that names none of its own. */
export const refusalOfStatus = (status: number): RefusalCode =>
  (Object.keys(refusals) as RefusalCode[]).find((code) => refusals[code].status === status) ??
  (status < 500 ? 'REQUEST_FAIL' : 'FAILED')
