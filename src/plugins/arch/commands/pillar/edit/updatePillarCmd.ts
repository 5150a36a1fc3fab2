import { roundDegrees, STANDARD } from '../../../objects/pillar/geoPillar.ts'
import { type DbPillar, isDbPillar } from '../../../objects/pillar/pillar.ts'
import { type EditableKind, EditTogetherCmd } from '../../shared/editTogetherJig.ts'
import { bodyFields, pillarFields, type PillarValues } from '../pillarParams.ts'

/** The angle counts from the user's axes, as when a pillar is placed. */
const kindFor = (userAngle: () => number): EditableKind<PillarValues> => ({
  ask: 'arch.pillar.selectToChange',
  matches: isDbPillar,
  fields: (entity) => ((entity as DbPillar).isStandard ? pillarFields : bodyFields),
  valuesOf({ attrs }) {
    const values = Object.fromEntries(pillarFields.map(({ field }) => [field, attrs[field]])) as unknown as PillarValues
    return { ...values, rotate: roundDegrees(values.rotate - userAngle()) }
  },
  changed({ attrs }, { rotate, ...changes }) {
    const { material, height, hatchVisible } = { ...attrs, ...changes }
    // One with an outline of its own keeps that.
    if (attrs.type !== STANDARD) return { ...attrs, material, height, hatchVisible }
    return { ...attrs, ...changes, ...(rotate !== undefined && { rotate: roundDegrees(rotate + userAngle()) }) }
  },
})

/** The walls that end in the pillars follow by themselves. */
export default class UpdatePillarCmd extends EditTogetherCmd<PillarValues> {
  protected readonly label = 'UpdatePillarCmd'
  protected readonly kind = kindFor(() => this.view.coordinate.currentRotate)
}
