/*
 * Edits a fitting that already stands in the drawing, on top of the shared field editor. The
 * getter `kind` decides which fields the panel offers, and `change` receives the edited values
 * together with the running transaction. Most edits go straight on to the base class. A zigzag
 * bend that is set to two elbows goes another way: the elbows are worked out from the bend and its
 * two ducts, then the bend is destroyed and they are stored instead.
 */
import { tell } from '#common/program/notify.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { BatchRequestTransaction } from '#database/commit/requestTransaction.ts'
import { stubIn } from '#plugins/shared/fittings/outline.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import EditFieldsCmd from '#plugins/shared/objects/editFieldsCmd.ts'
import type { ObjectEdit } from '#plugins/shared/objects/editObject.ts'
import { HvacType, UnitKinds, UnitShapeEnum } from '../../names.ts'
import { type DbAirDuct, isDbAirDuct } from '../../objects/ducts/airDuct.ts'
import { styleField } from '../../objects/fittings/fields.ts'
import { isDbAirDuctFourWay } from '../../objects/fittings/fourWay.ts'
import { type BendValues, type DbZigZagBend, isDbZigZagBend } from '../../objects/fittings/zigZagBend.ts'
import { ZigZagStyleEnum } from '../../objects/fittings/zigZagStyles.ts'
import { type BendPlan, storeBend, twoElbows } from './joining.ts'
import { legFrom } from './plans.ts'

/** What undo calls each step. */
const labels: Readonly<Record<string, string>> = {
  [HvacType.AirDuctElbow]: 'UpdateAirDuctElbowCmd',
  [HvacType.AirDuctTee]: 'UpdateThreeWayCmd',
  [HvacType.AirDuctFourWay]: 'UpdateFourWayCmd',
  [HvacType.REDUCER]: 'pdateReducer',
  [HvacType.ZIG_ZAG_BEND]: 'ZigZagBendCmd',
}

const reverseField: ParamField<{ reverse: boolean }> = {
  ...{ field: 'reverse', message: 'hvac.fitting.reverse', kind: 'switch', default: false },
}

/** The two elbows that lead from duct to duct in place of a bend; or why there can't be any. */
function elbowsFor(bend: DbZigZagBend, values: Partial<BendValues>): { plan: BendPlan; duct: DbAirDuct } | string {
  // A mouth whose partner can't be found or isn't a duct drops out here, so fewer than two ducts
  // are left and the change is refused below.
  const ducts = bend.joint.mouths.map(({ partnerId }) => linked(bend, partnerId)).filter(isDbAirDuct)
  const corners = bend.layAnew({ ...values, style: ZigZagStyleEnum.twoElbows })?.corners
  if (ducts.length < 2) return 'hvac.zigZag.noDucts'
  if (!corners) return 'hvac.zigZag.tooNarrow'
  // Each leg keeps the duct's end that lies farther from the joint: with the centre at 11, a duct
  // from 0 to 10 keeps 0.
  const [first, last] = ducts.map((duct) => legFrom(duct, bend.joint.center))
  const plan = twoElbows(corners, [first, last], 1, stubIn(bend.parentId, bend.drawing))
  return typeof plan === 'string' ? plan : { plan, duct: ducts[0] }
}

/** Changes a fitting that is there. What ends in it comes to its new mouths, or its user is told why it can't. */
export default class UpdateFittingCmd extends EditFieldsCmd {
  protected override readonly label = labels[this.kind.typeName] ?? 'UpdateFittingCmd'

  /** Beside what the property palette has. */
  protected override get kind() {
    const { fields, ...kind } = super.kind
    if (kind.typeName === HvacType.AirDuctFourWay) return { ...kind, fields: [...fields, reverseField] }
    const all = styleField(UnitKinds.zElbow, UnitShapeEnum.rect, 'style')
    const isBend = kind.typeName === HvacType.ZIG_ZAG_BEND
    // Mapping swaps the style field where it stands, so the order in the panel stays the same.
    return { ...kind, fields: fields.map((field) => (isBend && field.field === 'style' ? all : field)) }
  }

  protected override change(
    original: ObjectEdit['original'],
    { reverse, ...changes }: Partial<BendValues> & { reverse?: boolean },
    transaction: BatchRequestTransaction,
  ): void {
    // `reverse` is split off from `changes`, so the base class doesn't get it as a value to write.
    if (reverse && isDbAirDuctFourWay(original)) original.reversal()
    if (!isDbZigZagBend(original) || changes.style !== ZigZagStyleEnum.twoElbows) {
      super.change(original, changes, transaction)
      return
    }
    // This has to come before the bend is destroyed, as the elbows are derived from its joint and
    // links. If it returns a message, the bend stays and the other values of this edit are dropped
    // too.
    const elbows = elbowsFor(original, changes)
    if (typeof elbows === 'string') tell(elbows, {}, 'warning')
    else {
      // There is nothing left that its panel could show.
      this.jig?.end()
      transaction.destroyEntity(original)
      storeBend(transaction, elbows.plan, elbows.duct)
    }
  }
}
