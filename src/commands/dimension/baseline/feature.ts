/*
 * Registers the baseline command under the key DBA, with its tool, icon and texts. The class comes
 * through a dynamic import, and the second message is what the stage asks for while it has no
 * base.
 */
import { feature, lazyCmd } from '#common/feature.ts'

export default feature({
  commands: [{ name: 'baselineDimension', keys: ['DBA'], cmd: lazyCmd(() => import('./baselineDimensionCmd.ts')) }],
  tools: [{ place: 'annotate', item: { action: { cmd: 'baselineDimension' } } }],
  icons: { baselineDimension: 'M4 3v18M12 12v9M20 5v16M4 14h8M4 7h16' },
  messages: {
    'cmd.baselineDimension': { en: 'Baseline dimension', cn: '基线标注', tw: '基線標註', ru: 'Базовый размер' },
    'cmd.dimension.baseDimensionLowerCase': {
      en: 'the dimension to start from',
      cn: '基准标注',
      tw: '基準標註',
      ru: 'исходный размер',
    },
  },
})
