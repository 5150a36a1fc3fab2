/*
 * Registers the visitor dialogs and, where the app's settings allow visitors, connects a
 * VisitorManager to the editor. The manager then decides whether a command may run and asks for a
 * name first when one is needed.
 */
import { feature } from '#common/feature.ts'
import { DbUser } from '#common/user.ts'
import type { VelmoraApp } from '#editor/app/velmoraApp.ts'
import { NAME_TAKEN, REGISTER } from './keys.ts'
import { VisitorManager } from './visitorManager.ts'

export default feature({
  panels: {
    [REGISTER]: () => import('./RegisterDialog.tsx'),
    [NAME_TAKEN]: () => import('./NameTakenDialog.tsx'),
  },
  barComponents: { VisitorAvatar: () => import('./VisitorAvatar.tsx') },
  init(app: VelmoraApp) {
    if (!app.appSetting.visitors) return
    const visitors = new VisitorManager(app, DbUser.instance)
    // A name stored in this browser for this drawing on an earlier visit applies at once, so he
    // isn't asked again.
    visitors.useName()
    app.events.activeEditorChanged.addEventListener(() => {
      // Set at each change, as every editor carries its own check. The method is an arrow function
      // and keeps its manager when passed on like this.
      if (app.editor) app.editor.customIsAllowedCmd = visitors.customIsAllowedCmd
    })
  },
  messages: {
    'visitor.register': { en: 'Who are you?', cn: '访客登记', tw: '訪客登記', ru: 'Представьтесь' },
    'visitor.organization': { en: 'Organisation', cn: '单位', tw: '單位', ru: 'Организация' },
    'visitor.signIn': { en: 'Sign in', cn: '登录', tw: '登入', ru: 'Войти' },
    'visitor.nameTaken': {
      en: 'A visitor named “{name}” has been here. If that was you, you go on as “{usable}”.',
      cn: '已有名为“{name}”的访客。如果是您本人，将以“{usable}”继续。',
      tw: '已有名為「{name}」的訪客。如果是您本人，將以「{usable}」繼續。',
      ru: 'Посетитель «{name}» уже был здесь. Если это вы, вы продолжите как «{usable}».',
    },
    'visitor.sameVisitor': { en: 'That was me', cn: '是我本人', tw: '是我本人', ru: 'Это я' },
    'visitor.anotherName': { en: 'Take another name', cn: '使用新名称', tw: '使用新名稱', ru: 'Другое имя' },
    'visitor.notRegistered': {
      en: 'The server has not answered. Your name was not stored.',
      cn: '服务器没有响应，名称未保存。',
      tw: '伺服器沒有回應，名稱未儲存。',
      ru: 'Сервер не ответил. Имя не сохранено.',
    },
  },
})
