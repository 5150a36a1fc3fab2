import { STANDARD } from '../../../objects/pillar/geoPillar.ts'
import { type DbPillar, isDbPillar } from '../../../objects/pillar/pillar.ts'
import { type EditableKind, EditTogetherCmd } from '../../shared/editTogetherJig.ts'
import { bodyFields, pillarFields, type PillarValues } from '../pillarParams.ts'

const kind: EditableKind<PillarValues> = {
  ask: 'arch.pillar.selectToChange',
  matches: isDbPillar,
  fields: (entity) => ((entity as DbPillar).isStandard ? pillarFields : bodyFields),
  valuesOf({ attrs }) {
    return Object.fromEntries(pillarFields.map(({ field }) => [field, attrs[field]])) as unknown as PillarValues
  },
  changed({ attrs }, changes) {
    const { material, height, hatchVisible } = { ...attrs, ...changes }
    // One with an outline of its own keeps that.
    return attrs.type === STANDARD ? { ...attrs, ...changes } : { ...attrs, material, height, hatchVisible }
  },
}

/** The walls that end in the pillars follow by themselves. */
export default class UpdatePillarCmd extends EditTogetherCmd<PillarValues> {
  protected readonly label = 'UpdatePillarCmd'
  protected readonly kind = kind
}
