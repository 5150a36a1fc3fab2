/*
 * Registers the assistant: its panel, a header button that opens it, an icon and the texts. The
 * tool entry names the button by its key in `barComponents`, and AssistantButton opens the panel
 * by its key in `panels`, so these names must stay equal. Nothing here loads the code of either
 * until its loader is called.
 */
import { feature } from '#common/feature.ts'

/**
 * DialogueView builds `ahp.status.` keys from a status; a new one needs a text here and an entry
 * in the set `known` to be shown translated.
 */
export default feature({
  panels: { assistant: () => import('./AssistantPanel.tsx') },
  barComponents: { AssistantButton: () => import('./AssistantButton.tsx') },
  tools: [{ place: 'header', item: { type: 'COMPONENT', key: 'Assistant', component: 'AssistantButton' } }],
  icons: { assistant: 'M4 5h16v11h-9l-4 4v-4H4zM9 10.5h.01M12 10.5h.01M15 10.5h.01' },
  messages: {
    'ahp.title': { en: 'Assistant', cn: '智能助手', tw: '智慧助手', ru: 'Помощник' },
    'ahp.question': { en: 'Ask a question', cn: '请输入问题', tw: '請輸入問題', ru: 'Задайте вопрос' },
    'ahp.send': { en: 'Send', cn: '发送', tw: '傳送', ru: 'Отправить' },
    'ahp.cancel': { en: 'Stop', cn: '停止', tw: '停止', ru: 'Остановить' },
    'ahp.copy': { en: 'Copy', cn: '复制', tw: '複製', ru: 'Копировать' },
    'ahp.copied': { en: 'Copied', cn: '已复制', tw: '已複製', ru: 'Скопировано' },
    'ahp.notCopied': {
      en: 'The browser refused to copy',
      cn: '复制失败',
      tw: '複製失敗',
      ru: 'Не удалось скопировать',
    },
    'ahp.module.standard': { en: 'Standard', cn: '标准', tw: '標準', ru: 'Обычный' },
    'ahp.module.networking': { en: 'With the web', cn: '联网', tw: '連網', ru: 'С интернетом' },
    'ahp.status.streaming': { en: 'Answering …', cn: '正在回答…', tw: '正在回答…', ru: 'Отвечает…' },
    'ahp.status.done': { en: 'Answer', cn: '回答', tw: '回答', ru: 'Ответ' },
    'ahp.status.canceled': { en: 'Stopped', cn: '已取消', tw: '已取消', ru: 'Остановлено' },
    'ahp.status.fail': {
      en: 'This question was not answered',
      cn: '未能回答此问题',
      tw: '未能回答此問題',
      ru: 'Ответить не удалось',
    },
  },
})
