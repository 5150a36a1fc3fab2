import { Major } from './protocol/library.ts'
import { moduleKey } from './program/moduleKey.ts'

interface Discipline {
  /** Its tab in the left bar, and the setting that shows the tab. */
  bar: string
  /** What commands are called with that run on its behalf. */
  subType: string
  library: Major
  /** Of the layers on which borrowed tools draw; structure has a standard of its own for them. */
  layerPrefix?: string
  module: moduleKey
}

/** What each discipline is called where. Drawings, projects and libraries hold several of these names. */
export const disciplines = {
  arch: { bar: 'arch', subType: 'arch', library: Major.arch, layerPrefix: 'VCH_', module: moduleKey.ARCH },
  wsd: { bar: 'wsd', subType: 'wsd', library: Major.wsd, layerPrefix: 'VWT_', module: moduleKey.WSD },
  hvac: { bar: 'hvac', subType: 'havc', library: Major.hvac, layerPrefix: 'VHV_', module: moduleKey.HVAC },
  electrical: {
    ...{ bar: 'arch-electric', subType: 'arch-electrical', library: Major.electric },
    ...{ layerPrefix: 'VET_', module: moduleKey.ELECTRIC },
  },
  structure: { bar: 'structure', subType: 'structure', library: Major.arch, module: moduleKey.STRUCTURE },
} as const satisfies Record<string, Discipline>

export const disciplineNamed = (subType: string): Discipline | undefined =>
  Object.values<Discipline>(disciplines).find((one) => one.subType === subType)
