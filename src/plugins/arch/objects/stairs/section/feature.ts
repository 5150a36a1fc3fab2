/*
 * Registers the flight and the landing of a section stair as custom classes, together with the
 * texts that name them and label their properties.
 */
import { feature } from '#common/feature.ts'
import { DbSectionPanel } from './sectionPanel.ts'
import { DbSectionStaircase } from './sectionStaircase.ts'

/**
 * Identifiers under "kind." name the two objects; those under "arch.sectionStair." label
 * properties, and the ones below "arch.sectionStair.kind." are the choices for the construction.
 * Code refers to a text by its identifier, so renaming one here means changing its uses too. Each
 * entry carries the same four languages, and a new one should do likewise. Landing depth has three
 * labels, for the left side, the right side and a landing with no side given.
 */
export default feature({
  customClasses: [DbSectionStaircase, DbSectionPanel],
  messages: {
    'kind.sectionStaircase': { en: 'Flight in section', cn: '剖面梯段', tw: '剖面梯段', ru: 'Марш в разрезе' },
    'kind.sectionPanel': { en: 'Landing in section', cn: '剖面平台', tw: '剖面平臺', ru: 'Площадка в разрезе' },
    'arch.sectionStair.kind': { en: 'Construction', cn: '梯段形式', tw: '梯段形式', ru: 'Конструкция' },
    'arch.sectionStair.kind.L': { en: 'Slab', cn: '板式', tw: '板式', ru: 'Плита' },
    'arch.sectionStair.kind.delta': { en: 'Thickened slab', cn: '加厚板式', tw: '加厚板式', ru: 'Утолщённая плита' },
    'arch.sectionStair.kind.beam': { en: 'Boards on beams', cn: '预制梁式', tw: '預製梁式', ru: 'Ступени на косоурах' },
    'arch.sectionStair.leftLanding': {
      en: 'Left landing depth',
      cn: '左平台宽度',
      tw: '左平臺寬度',
      ru: 'Глубина левой площадки',
    },
    'arch.sectionStair.rightLanding': {
      en: 'Right landing depth',
      cn: '右平台宽度',
      tw: '右平臺寬度',
      ru: 'Глубина правой площадки',
    },
    'arch.sectionStair.landing': { en: 'Landing depth', cn: '平台宽度', tw: '平臺寬度', ru: 'Глубина площадки' },
    'arch.sectionStair.slab': { en: 'Slab thickness', cn: '板厚', tw: '板厚', ru: 'Толщина плиты' },
    'arch.sectionStair.thickSlab': { en: 'Thickness below steps', cn: '梯板厚度', tw: '梯板厚度', ru: 'Толщина марша' },
    'arch.sectionStair.board': { en: 'Board thickness', cn: '踏步板厚度', tw: '踏步板厚度', ru: 'Толщина ступени' },
    'arch.sectionStair.finish': { en: 'Finish thickness', cn: '面层厚度', tw: '面層厚度', ru: 'Толщина покрытия' },
    'arch.sectionStair.beamHeight': { en: 'Beam height', cn: '梯梁高度', tw: '梯梁高度', ru: 'Высота балки' },
    'arch.sectionStair.beamWidth': { en: 'Beam width', cn: '梯梁宽度', tw: '梯梁寬度', ru: 'Ширина балки' },
  },
})
