/*
 * Registers the `createComment` command with its key, its tool places, its icon and its texts in
 * four languages; the module of the command itself is imported on demand through `lazyCmd`.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The text of `cmd.comment.locationToAddComment` is put into `cmd.specify.A` as its A, so it has
 * to stay a phrase that fits inside a sentence, without a full stop. `tips.comment.notStored`
 * tells the user that the drawn pieces are still there and that Enter sends them again, so a jig
 * that shows it must keep its pieces after a failed sending.
 */
export default feature({
  commands: [{ name: 'createComment', keys: ['CMT'], cmd: lazyCmd(() => import('./createCommentCmd.ts')), read: true }],
  tools: [
    { place: 'annotate.text', order: 30, item: { action: { cmd: 'createComment' } } },
    { place: 'right', order: 7, item: { action: { cmd: 'createComment' } } },
  ],
  icons: { createComment: 'M3.5 4.5h17v12H11l-4.5 4v-4h-3zM12 7.5v6M9 10.5h6' },
  messages: {
    'cmd.createComment': { en: 'Comment', cn: '评论', tw: '評論', ru: 'Комментарий' },
    'cmd.createComment.help': {
      en: 'Leaves a comment at a point. It is kept on the server beside the drawing.',
      cn: '在某一点留下评论，评论保存在服务器上，不改变图纸。',
      tw: '在某一點留下評論，評論儲存在伺服器上，不變更圖紙。',
      ru: 'Оставляет комментарий в точке. Он хранится на сервере рядом с чертежом.',
    },
    'cmd.comment.locationToAddComment': {
      en: 'the place of the comment',
      cn: '评论位置',
      tw: '評論位置',
      ru: 'место комментария',
    },
    'cmd.comment.text': {
      en: 'Type the comment and press Enter',
      cn: '输入评论，按回车确认',
      tw: '輸入評論，按 Enter 確認',
      ru: 'Введите комментарий и нажмите Enter',
    },
    'tips.comment.sending': {
      en: 'Sending the comment',
      cn: '正在发送评论',
      tw: '正在傳送評論',
      ru: 'Отправка комментария',
    },
    'tips.comment.stored': {
      en: 'The comment is stored.',
      cn: '评论已保存。',
      tw: '評論已儲存。',
      ru: 'Комментарий сохранён.',
    },
    'tips.comment.notStored': {
      en: 'The server did not answer. What you have drawn is still here: press Enter to send it again.',
      cn: '服务器没有响应。您绘制的内容仍在：按回车重新发送。',
      tw: '伺服器沒有回應。您繪製的內容仍在：按 Enter 重新傳送。',
      ru: 'Сервер не ответил. Всё нарисованное осталось: нажмите Enter, чтобы отправить снова.',
    },
  },
})
