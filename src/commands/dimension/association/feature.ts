/*
 * Registers two commands: one for the setting, typed as DIMASSOC, and one that loosens existing
 * dimensions, typed as DDA. The first has its tool among the view settings, the second among the
 * annotation tools. Both classes come through dynamic imports.
 */
import { feature, lazyCmd } from '#common/feature.ts'

/**
 * The stages fill the placeholders in the messages: {A} becomes DIMASSOC, {B} the present value in
 * angle brackets, as in <2>, and {X} the number of selected entities. A translation has to keep
 * them, or the value is missing in that language.
 */
export default feature({
  commands: [
    {
      name: 'dimensionAssociation',
      keys: ['DIMASSOC'],
      cmd: lazyCmd(() => import('./dimensionAssociationCmd.ts')),
    },
    {
      name: 'dimensionDissociation',
      keys: ['DDA'],
      cmd: lazyCmd(() => import('./dimensionDissociationCmd.ts')),
    },
  ],
  tools: [
    { place: 'view.settings', item: { action: { cmd: 'dimensionAssociation' } } },
    { place: 'annotate', item: { action: { cmd: 'dimensionDissociation' } } },
  ],
  icons: {
    dimensionAssociation:
      'M4 5v9M20 5v9M4 8h16M7 5.5 4 8l3 2.5M17 5.5 20 8l-3 2.5M11 16H9a2 2 0 0 0 0 4h2M13 16h2a2 2 0 0 1 0 4h-2M10 18h4',
    dimensionDissociation:
      'M4 5v9M20 5v9M4 8h16M7 5.5 4 8l3 2.5M17 5.5 20 8l-3 2.5M10 16H8a2 2 0 0 0 0 4h2M14 16h2a2 2 0 0 1 0 4h-2M13 14l-2 8',
  },
  messages: {
    'cmd.dimensionAssociation': {
      en: 'Dimensions follow objects',
      cn: '标注关联',
      tw: '標註關聯',
      ru: 'Ассоциативные размеры',
    },
    'cmd.dimensionDissociation': {
      en: 'Dissociate dimensions',
      cn: '解除标注关联',
      tw: '解除標註關聯',
      ru: 'Открепить размеры',
    },
    'cmd.dimensionAssociation.inputNewValueOf': {
      en: 'Enter the new value of {A} (1: new dimensions stay, 2: they follow what they measure) {B}',
      cn: '输入 {A} 的新值（1：新标注不关联，2：新标注随对象变化）{B}',
      tw: '輸入 {A} 的新值（1：新標註不關聯，2：新標註隨物件變化）{B}',
      ru: 'Введите новое значение {A} (1: новые размеры независимы, 2: следуют за объектами) {B}',
    },
    'cmd.dimensionAssociation.disassociated': {
      en: 'Dissociated dimensions: {X}',
      cn: '已解除关联的标注：{X}',
      tw: '已解除關聯的標註：{X}',
      ru: 'Откреплено размеров: {X}',
    },
  },
})
