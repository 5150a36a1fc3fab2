/*
 * Registers the commands for creating and editing texts, together with their keys, toolbar places,
 * icons and translated messages. The command name ties these parts together: tools refer to it in
 * `cmd`, icons use it as their key, and its caption is the message 'cmd.' plus the name.
 */
import { feature } from '#common/feature.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { CreateMultiTextCmd } from './createMultiTextCmd.ts'
import { UpdateMultiTextCmd } from './updateMultiTextCmd.ts'

/**
 * A renamed command has to change in all these places at once. Message ids are plain strings too:
 * 'cmd.text.write' is used by `cleanupStatus`, and those for line spacing, alignment, insertion
 * point and rotation by the stages. Each message comes in the same four languages, so a new one
 * needs all of them. `edits` names the entity types that the edit command is meant for.
 */
export default feature({
  commands: [
    { name: 'createMultiText', keys: ['T'], cmd: CreateMultiTextCmd },
    {
      name: 'updateMultiText',
      keys: ['ED'],
      cmd: UpdateMultiTextCmd,
      spec: {
        edits: [ObjectNameEnum.MultiText, ObjectNameEnum.Annotation, ObjectNameEnum.Table, ObjectNameEnum.MLeader],
      },
    },
  ],
  tools: [
    { place: 'home.text', order: 1, item: { action: { cmd: 'createMultiText' }, iconSize: 24 } },
    { place: 'annotate.text', order: 1, item: { action: { cmd: 'createMultiText' }, iconSize: 24 } },
    { place: 'annotate.text', order: 3, item: { action: { cmd: 'updateMultiText' } } },
  ],
  icons: {
    createMultiText: 'M5 7.5V5h14v2.5M12 5v14M9 19h6',
    updateMultiText: 'M4 7V4.5h13V7M10.5 4.5V17M13.5 20.5l.5-3 5-5 2 2-5 5z',
  },
  messages: {
    'tips.text.deletedMeanwhile': {
      en: 'Somebody has deleted this text meanwhile. Undo there brings it back.',
      cn: '该文字已被其他人删除，由其撤销即可恢复。',
      tw: '此文字已被其他人刪除，由其復原即可恢復。',
      ru: 'Этот текст тем временем удалили. Его вернёт отмена у того, кто удалил.',
    },
    'cmd.createMultiText': { en: 'Text', cn: '多行文字', tw: '多行文字', ru: 'Текст' },
    'cmd.updateMultiText': { en: 'Edit text', cn: '编辑文字', tw: '編輯文字', ru: 'Изменить текст' },
    'cmd.text.write': {
      en: 'Write the text. Ctrl+Enter or a click beside it ends.',
      cn: '输入文字，按 Ctrl+回车或点击外部结束。',
      tw: '輸入文字，按 Ctrl+Enter 或點選外部結束。',
      ru: 'Введите текст. Ctrl+Enter или щелчок рядом завершает.',
    },
    'cmd.text.lineSpacing': { en: 'Line spacing', cn: '行距', tw: '行距', ru: 'Интервал' },
    'cmd.text.alignment': { en: 'Justify', cn: '对正', tw: '對正', ru: 'Выравнивание' },
    'cmd.text.center': { en: 'Center', cn: '中', tw: '中', ru: 'По центру' },
    'noun.point.insert': { en: 'insertion point', cn: '插入点', tw: '插入點', ru: 'точка вставки' },
    'noun.angle.rotation': { en: 'rotation angle', cn: '旋转角度', tw: '旋轉角度', ru: 'угол поворота' },
  },
})
