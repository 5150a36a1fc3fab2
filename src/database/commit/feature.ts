import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'tips.commit.refused': {
      en: 'The server did not accept your last changes; they were taken back: {steps}',
      cn: '服务器未接受最近的修改，已撤回：{steps}',
      tw: '伺服器未接受最近的修改，已撤回：{steps}',
      ru: 'Сервер не принял последние изменения, они отменены: {steps}',
    },
    'tips.commit.stillUsed': {
      en: 'Others use what the undone step had made; it stays: {names}',
      cn: '所撤销步骤创建的内容正被他人使用，予以保留：{names}',
      tw: '所復原步驟建立的內容正被他人使用，予以保留：{names}',
      ru: 'Созданное отменённым шагом используют другие, оно остаётся: {names}',
    },
  },
})
