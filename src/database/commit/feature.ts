import { feature } from '#common/feature.ts'

export default feature({
  messages: {
    'tips.commit.refused': {
      en: 'The server did not accept your last changes; they were taken back: {steps}',
      cn: '服务器未接受最近的修改，已撤回：{steps}',
      tw: '伺服器未接受最近的修改，已撤回：{steps}',
      ru: 'Сервер не принял последние изменения, они отменены: {steps}',
    },
  },
})
