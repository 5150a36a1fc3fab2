/*
 * Registers the mirror command with its key, its tool button, its icon and the texts of its
 * prompts.
 */
import { feature } from '#common/feature.ts'
import { MirrorCmd } from './mirrorCmd.ts'

/**
 * The two point texts are phrases in lower case because MirrorJig inserts them into
 * 'cmd.specify.A'; the question about the originals is shown as it stands.
 */
export default feature({
  commands: [{ name: 'mirror', keys: ['MI'], cmd: MirrorCmd }],
  tools: [{ place: 'home.modify', order: 3.2, item: { action: { cmd: 'mirror' } } }],
  icons: { mirror: 'M12 3v3M12 8v3M12 13v3M12 18v3M9 6v12H3.5zM15 6v12h5.5z' },
  messages: {
    'cmd.mirror': { en: 'Mirror', cn: '镜像', tw: '鏡像', ru: 'Отразить' },
    'cmd.mirror.firstPoint': {
      en: 'first point of the mirror line',
      cn: '镜像线的第一点',
      tw: '鏡像線的第一點',
      ru: 'первую точку оси отражения',
    },
    'cmd.mirror.secondPoint': {
      en: 'second point of the mirror line',
      cn: '镜像线的第二点',
      tw: '鏡像線的第二點',
      ru: 'вторую точку оси отражения',
    },
    'cmd.mirror.keep': {
      en: 'Keep the originals?',
      cn: '保留源对象？',
      tw: '保留來源物件？',
      ru: 'Оставить исходные объекты?',
    },
  },
})
