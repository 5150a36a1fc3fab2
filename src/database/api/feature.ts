import { feature } from '#common/feature.ts'
import { newVersionTexts } from '#common/page/newVersion.ts'
import { refusals } from '#common/protocol/refusals.ts'

/** `ApiException` names them. */
export default feature({
  messages: {
    ...Object.fromEntries(Object.entries(refusals).map(([code, { status, ...texts }]) => [`refusal.${code}`, texts])),
    ...newVersionTexts,
    'tips.apiService.timeout': {
      en: 'The server does not answer.',
      cn: '服务器没有响应。',
      tw: '伺服器沒有回應。',
      ru: 'Сервер не отвечает.',
    },
    'tips.apiService.offline': {
      en: 'This computer is offline.',
      cn: '此计算机处于离线状态。',
      tw: '此電腦處於離線狀態。',
      ru: 'Компьютер не в сети.',
    },
    'tips.apiService.sessionExpired': {
      en: 'You have been signed out. Sign in again in another window; your changes are kept.',
      cn: '您已退出登录。请在另一个窗口重新登录，您的更改已保留。',
      tw: '您已登出。請在另一個視窗重新登入，您的變更已保留。',
      ru: 'Вы вышли из системы. Войдите снова в другом окне, изменения сохранены.',
    },
  },
})
