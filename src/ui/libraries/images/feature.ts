/*
 * Registers the panel that is shown while a picture is being stored, loaded on demand, with its
 * text.
 */
import { feature } from '#common/feature.ts'
import { WsdDlgKeyEnum } from '#common/program/panelKeys.ts'

export default feature({
  panels: { [WsdDlgKeyEnum.UPLOAD_IMAGE_LOADING]: () => import('./ImageLoading.tsx') },
  messages: {
    'noun.imageLoading': {
      en: 'The picture is being stored …',
      cn: '图片上传中…',
      tw: '圖片上傳中…',
      ru: 'Картинка сохраняется…',
    },
  },
})
