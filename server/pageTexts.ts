/** The texts of the pages that lead into the editor, in the languages that it speaks. */
const en = {
  samples: 'Samples',
  empty: 'Empty, in millimeters',
  from: 'from {name}',
  sharedWith: 'shared with {count}',
  drawings: 'Drawings',
  name: 'Name of a new drawing',
  create: 'New drawing',
  models: '3D models',
  signedInAs: 'Signed in as {name}.',
  signInElse: 'Sign in as somebody else',
  signOut: 'Sign out',
  changePassword: 'Change password',
  presentPassword: 'Present password',
  wrongPresent: 'The present password is wrong.',
  signIn: 'Sign in',
  account: 'Account',
  password: 'Password',
  wrong: 'Account or password is wrong.',
  owner: 'The owner comes in through the address that the program shows when it starts.',
  share: 'Share',
  right: 'Right',
  edit: 'may edit',
  read: 'may read',
  closed: 'may not open it',
  noAccount: 'There is no account of this name. The owner of the server adds accounts on the page with the drawings.',
  back: 'Back',
  addColleague: 'Add a colleague',
  accountName: 'Name of the account',
  addAccount: 'Add account',
  sendAddress:
    'Send this address to {name}. It works once, within seven days: there your colleague chooses a password.',
  onlyHere:
    'It leads to this machine alone. For others start the server with HOST=0.0.0.0, and put the name of this machine in place of “{host}”.',
  choosePassword: 'Choose a password, {name}',
  newPassword: 'New password, at least 8 characters',
  goOn: 'Go to the drawings',
  invitationOver: 'This address has been used, or is too old. Ask for a new one.',
}
/**
 * Taken from the English texts, so a key added there must be added to the other languages before
 * the types check again. The placeholders `{name}`, `{count}` and `{host}` are not part of the
 * type: a translation that loses one still compiles, and the page then lacks that value.
 */
export type PageTexts = typeof en

/**
 * Simplified Chinese. A placeholder may stand wherever the sentence needs it, as `{count}` does in
 * the middle of `sharedWith`, because it is found by its text and not by its position.
 */
const cn: PageTexts = {
  samples: '示例',
  empty: '空白，以毫米为单位',
  from: '来自 {name}',
  sharedWith: '已与 {count} 人共享',
  drawings: '图纸',
  name: '新图纸的名称',
  create: '新建图纸',
  models: '三维模型',
  signedInAs: '当前账号：{name}。',
  signInElse: '使用其他账号登录',
  signOut: '退出登录',
  changePassword: '修改密码',
  presentPassword: '当前密码',
  wrongPresent: '当前密码错误。',
  signIn: '登录',
  account: '账号',
  password: '密码',
  wrong: '账号或密码错误。',
  owner: '所有者请使用程序启动时显示的地址进入。',
  share: '共享',
  right: '权限',
  edit: '可编辑',
  read: '可查看',
  closed: '不可打开',
  noAccount: '没有此名称的账号。服务器所有者可在图纸列表页面添加账号。',
  back: '返回',
  addColleague: '添加同事',
  accountName: '账号名称',
  addAccount: '添加账号',
  sendAddress: '请将此地址发送给 {name}。该地址七天内有效且仅可使用一次，您的同事可在此设置密码。',
  onlyHere: '该地址仅在本机有效。要供他人使用，请以 HOST=0.0.0.0 启动服务器，并将“{host}”替换为本机名称。',
  choosePassword: '{name}，请设置密码',
  newPassword: '新密码，至少 8 个字符',
  goOn: '前往图纸',
  invitationOver: '此地址已使用或已过期，请索取新地址。',
}

/**
 * Traditional Chinese has its own words and not just other characters, as in `signIn` and
 * `account`, so a change in `cn` has to be written here separately.
 */
const tw: PageTexts = {
  samples: '範例',
  empty: '空白，以公釐為單位',
  from: '來自 {name}',
  sharedWith: '已與 {count} 人共用',
  drawings: '圖紙',
  name: '新圖紙的名稱',
  create: '新增圖紙',
  models: '三維模型',
  signedInAs: '目前帳號：{name}。',
  signInElse: '使用其他帳號登入',
  signOut: '登出',
  changePassword: '變更密碼',
  presentPassword: '目前密碼',
  wrongPresent: '目前密碼錯誤。',
  signIn: '登入',
  account: '帳號',
  password: '密碼',
  wrong: '帳號或密碼錯誤。',
  owner: '擁有者請使用程式啟動時顯示的網址進入。',
  share: '共用',
  right: '權限',
  edit: '可編輯',
  read: '可檢視',
  closed: '不可開啟',
  noAccount: '沒有此名稱的帳號。伺服器擁有者可在圖紙清單頁面新增帳號。',
  back: '返回',
  addColleague: '新增同事',
  accountName: '帳號名稱',
  addAccount: '新增帳號',
  sendAddress: '請將此網址傳送給 {name}。該網址七天內有效且僅可使用一次，您的同事可在此設定密碼。',
  onlyHere: '該網址僅在本機有效。要供他人使用，請以 HOST=0.0.0.0 啟動伺服器，並將「{host}」替換為本機名稱。',
  choosePassword: '{name}，請設定密碼',
  newPassword: '新密碼，至少 8 個字元',
  goOn: '前往圖紙',
  invitationOver: '此網址已使用或已過期，請索取新網址。',
}

/**
 * In `sharedWith` the number stands after a colon, so no noun has to agree with it: the same text
 * serves 1, 2 and 5. In `sendAddress` the name is in brackets and needs no case ending.
 */
const ru: PageTexts = {
  samples: 'Примеры',
  empty: 'Пустой, в миллиметрах',
  from: 'от {name}',
  sharedWith: 'доступ: ещё {count}',
  drawings: 'Чертежи',
  name: 'Название нового чертежа',
  create: 'Новый чертёж',
  models: '3D-модели',
  signedInAs: 'Вы вошли как {name}.',
  signInElse: 'Войти под другим именем',
  signOut: 'Выйти',
  changePassword: 'Сменить пароль',
  presentPassword: 'Текущий пароль',
  wrongPresent: 'Текущий пароль неверен.',
  signIn: 'Вход',
  account: 'Учётная запись',
  password: 'Пароль',
  wrong: 'Неверная учётная запись или пароль.',
  owner: 'Владелец входит по адресу, который программа показывает при запуске.',
  share: 'Открыть доступ',
  right: 'Право',
  edit: 'может изменять',
  read: 'может читать',
  closed: 'не может открыть',
  noAccount: 'Учётной записи с таким именем нет. Учётные записи добавляет владелец сервера на странице с чертежами.',
  back: 'Назад',
  addColleague: 'Добавить коллегу',
  accountName: 'Имя учётной записи',
  addAccount: 'Добавить учётную запись',
  sendAddress:
    'Передайте этот адрес коллеге ({name}): по нему можно задать пароль. Он действует семь дней и только один раз.',
  onlyHere:
    'Он ведёт только на этот компьютер. Для других запустите сервер с HOST=0.0.0.0 и замените «{host}» именем этого компьютера.',
  choosePassword: '{name}, задайте пароль',
  newPassword: 'Новый пароль, не менее 8 символов',
  goOn: 'К чертежам',
  invitationOver: 'Этот адрес уже использован или устарел. Попросите новый.',
}

/**
 * One language as the pages use it. `tag` and `key` are not interchangeable: traditional Chinese
 * has the tag zh-TW but the key tw.
 */
export interface PageLanguage {
  /**
   * A standard language tag, fit for the page and for `Intl.DateTimeFormat`.
   */
  tag: string
  /** As texts of the program name it. */
  key: 'en' | 'cn' | 'tw' | 'ru'
  /**
   * The same object serves all requests, so whoever fills in a placeholder makes a new string and
   * leaves this as it is.
   */
  texts: PageTexts
}

/**
 * It has a name because it is used twice: for browsers that ask for English, and when nothing else
 * fits.
 */
const english: PageLanguage = { tag: 'en', key: 'en', texts: en }
/**
 * The first pattern that fits wins, so the one for zh-TW, zh-HK and zh-Hant must stand before the
 * general one for zh, which would take them too. The patterns are open at the end: en-US and
 * `ru;q=0.8` fit as well.
 */
const languages: readonly (readonly [pattern: RegExp, language: PageLanguage])[] = [
  [/^en/i, english],
  [/^ru/i, { tag: 'ru', key: 'ru', texts: ru }],
  [/^zh-(tw|hk|hant)/i, { tag: 'zh-TW', key: 'tw', texts: tw }],
  [/^zh/i, { tag: 'zh-CN', key: 'cn', texts: cn }],
]

/** The first language of the browser that the pages speak. */
export function textsFor(acceptLanguage = ''): PageLanguage {
  // The order in the header decides, and weights such as `q=0.8` are not read. With `de, ru;q=0.8,
  // en;q=0.5` nothing is found for de, then ru fits and en is not looked at.
  for (const wanted of acceptLanguage.split(',')) {
    // Entries may follow their comma with a space, and the patterns are tied to the start, so `
    // ru` would not fit without the trim.
    const found = languages.find(([pattern]) => pattern.test(wanted.trim()))
    if (found) return found[1]
  }
  // Reached by an absent or empty header too: splitting it gives one empty entry, which fits no
  // pattern.
  return english
}
