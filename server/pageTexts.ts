/** The texts of the pages that lead into the editor, in the languages that it speaks. */
const en = {
  drawings: 'Drawings',
  name: 'Name of a new drawing',
  create: 'New drawing',
  models: '3D models',
  none: 'There is no drawing yet. Give the first one a name.',
  signedInAs: 'Signed in as {name}.',
  signInElse: 'Sign in as somebody else',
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
  noAccount: 'There is no account of this name.',
  back: 'Back',
}
export type PageTexts = typeof en

const cn: PageTexts = {
  drawings: '图纸',
  name: '新图纸的名称',
  create: '新建图纸',
  models: '三维模型',
  none: '还没有图纸。请为第一张图纸命名。',
  signedInAs: '当前账号：{name}。',
  signInElse: '使用其他账号登录',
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
  noAccount: '没有此名称的账号。',
  back: '返回',
}

const tw: PageTexts = {
  drawings: '圖紙',
  name: '新圖紙的名稱',
  create: '新增圖紙',
  models: '三維模型',
  none: '還沒有圖紙。請為第一張圖紙命名。',
  signedInAs: '目前帳號：{name}。',
  signInElse: '使用其他帳號登入',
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
  noAccount: '沒有此名稱的帳號。',
  back: '返回',
}

const ru: PageTexts = {
  drawings: 'Чертежи',
  name: 'Название нового чертежа',
  create: 'Новый чертёж',
  models: '3D-модели',
  none: 'Чертежей пока нет. Дайте название первому.',
  signedInAs: 'Вы вошли как {name}.',
  signInElse: 'Войти под другим именем',
  signIn: 'Вход',
  account: 'Учётная запись',
  password: 'Пароль',
  wrong: 'Неверная учётная запись или пароль.',
  owner: 'Владелец входит по адресу, который программа показывает при запуске.',
  share: 'Доступ',
  right: 'Право',
  edit: 'может изменять',
  read: 'может читать',
  closed: 'не может открыть',
  noAccount: 'Учётной записи с таким именем нет.',
  back: 'Назад',
}

export interface PageLanguage {
  tag: string
  /** As texts of the program name it. */
  key: 'en' | 'cn' | 'tw' | 'ru'
  texts: PageTexts
}

const english: PageLanguage = { tag: 'en', key: 'en', texts: en }
const languages: readonly (readonly [pattern: RegExp, language: PageLanguage])[] = [
  [/^en/i, english],
  [/^ru/i, { tag: 'ru', key: 'ru', texts: ru }],
  [/^zh-(tw|hk|hant)/i, { tag: 'zh-TW', key: 'tw', texts: tw }],
  [/^zh/i, { tag: 'zh-CN', key: 'cn', texts: cn }],
]

/** The first language of the browser that the pages speak. */
export function textsFor(acceptLanguage = ''): PageLanguage {
  for (const wanted of acceptLanguage.split(',')) {
    const found = languages.find(([pattern]) => pattern.test(wanted.trim()))
    if (found) return found[1]
  }
  return english
}
