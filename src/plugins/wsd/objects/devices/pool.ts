/*
 * Draws a septic tank in plan from its length and width and writes its name and volume into the
 * first chamber. Edits from the panel and from the corner grip meet in `editEntityByUIParams`,
 * which renews the volumes if a value they depend on is among the changes and then rewrites the
 * texts. Scaling is turned into a new length and width, so the scale factors keep nothing but
 * their sign. The texts are children made by `createTexts`; until that has run, an edit finds none
 * to rewrite.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import { DbBaseDevice } from '#plugins/shared/lines/device.ts'
import { isDbArchText } from '../../../arch/shared/texts/archText.ts'
import { WaterType } from '../../names.ts'
import { defaultTank, tankVolumes, type TankValues, type TankVolumes } from './septicTank.ts'
import { SMALLEST, tankFields, type TankSize, tankSizeFields } from './tankFields.ts'
import { withFields } from '../../../shared/objects/withFields.ts'

export interface PoolProps extends TankValues, TankVolumes, TankSize {
  buildingName: string
}

const fields: readonly ParamField<PoolProps>[] = [
  { field: 'buildingName', message: 'wsd.pool.name', kind: 'text', default: '1#' },
  ...(tankSizeFields as readonly ParamField<PoolProps>[]),
  ...(tankFields as readonly ParamField<PoolProps>[]),
]

/** Height of its letters on paper. */
const FONT = 3

/** A septic tank in plan, with its name and what it has to hold. */
export class DbPool extends withFields(DbBaseDevice<PoolProps & { lineIds: string[] }>) {
  static override readonly typeName: string = WaterType.POOL
  /**
   * The volumes are worked out from the default values, so a new tank starts consistent: 5.250 of
   * sewage and 2.117 of sludge make 7.367.
   */
  static override readonly defaultProps: object = {
    ...{ ...defaultTank, ...tankVolumes(defaultTank) },
    ...{ buildingName: '1#', length: 4000, width: 2000, lineIds: [] },
  }
  readonly fields = fields
  override get panelKey(): string {
    return 'UPDATE_POOL'
  }
  private get props(): PoolProps {
    return this.customedProps
  }

  /** In three chambers, the first as large as both others. */
  override buildTemplateEntitiesAttributes({ length, width }: PoolProps): TemplateRecord[] {
    // Half measures, since the tank is drawn about its middle. A length of 4000 puts the cross
    // walls at -2000, 0, 1000 and 2000, which makes chambers of 2000, 1000 and 1000.
    const [x, y] = [length / 2, width / 2]
    const wall = (from: number, to: number): TemplateRecord => ({
      typeName: ObjectNameEnum.Line,
      ...{ x1: from, y1: -y, x2: to, y2: y },
    })
    const side = (at: number): TemplateRecord => ({
      typeName: ObjectNameEnum.Line,
      ...{ x1: -x, y1: at, x2: x, y2: at },
    })
    return [side(-y), side(y), wall(-x, -x), wall(x, x), wall(0, 0), wall(x / 2, x / 2)]
  }

  /** The middle, and a corner that sets the size. */
  override getRelativeGripPoints(): GripPoint[] {
    const { length, width } = this.props
    return [
      { x: 0, y: 0 },
      { x: length / 2, y: width / 2 },
    ]
  }
  /**
   * Grip 0 moves the tank. The corner changes its size about the middle, which stays in place.
   */
  override moveGripPointsAt(index: number, newPos: Point): void {
    if (index === 0) {
      super.moveGripPointsAt(0, newPos)
      return
    }
    // Measured along the tank's own axes, so the corner works the same when the tank is turned.
    const { x, y } = this.toOwnFrame(newPos)
    // The corner may be dragged to any side of the middle. At 1500, -30 the length becomes 3000,
    // and the width of 60 is raised to 100.
    const [length, width] = [x, y].map((half) => Math.max(SMALLEST, 2 * Math.abs(half)))
    this.editEntityByUIParams({ length, width })
  }

  /** Scaled, it has another size. */
  protected override writePlacement(place: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean) {
    // The base class goes first, because the factors read below are the ones it has written.
    super.writePlacement(place, tf, skipChangedKeys)
    const { sx, sy } = this.attrs
    const { length, width } = this.props
    // Factors of 1 or -1 carry no size, so a plain move, turn or mirroring ends here.
    if (Math.abs(sx) === 1 && Math.abs(sy) === 1) return
    const customedProps = { ...this.props, length: length * Math.abs(sx), width: width * Math.abs(sy) }
    // With sx -2 a length of 4000 becomes 8000 and sx becomes -1. If the factor stayed at -2, the
    // tank would be drawn twice too large and grow again at the next change.
    this.replaceAttrs({ ...this.attrs, sx: Math.sign(sx), sy: Math.sign(sy), customedProps }, skipChangedKeys)
  }

  /**
   * The order is relied on by index: the name is first in `createTexts` and in the edit below, the
   * volume second.
   */
  private get writings(): string[] {
    const { buildingName, totalVolume3 } = this.props
    return [buildingName, `${totalVolume3} m³`]
  }
  /** Its name above what it has to hold, in the first chamber. */
  createTexts({ layerId, ...look }: { layerId?: string; drawingRatio: number; textStyleId?: string }): void {
    const { position, rotate } = this.attrs
    // Paper height times ratio: at 100 the lines stand 300 above and 300 below the axis. A quarter
    // of the length to the left is the middle of the first chamber, -1000 for a length of 4000.
    const row = FONT * look.drawingRatio
    const texts = this.writings.map((content, i) => {
      const aside = rotateVector({ x: -this.props.length / 4, y: (i ? -1 : 1) * row }, toRadian(rotate))
      const written = { alignment: 'middle', verticalMode: 2, position: { x: 0, y: 0 }, rotate: 0 }
      const customedProps = { ...look, ...written, content, fontSize: FONT }
      return { typeName: 'archText', position: add(position, aside), rotate, layerId, customedProps }
    })
    this.setChildEntities(this.makeChildren(texts))
  }

  /** One that serves several buildings holds the sum of theirs until it gets values of its own. */
  override editEntityByUIParams(changes: Partial<PoolProps>): void {
    // What counts is whether a key is present. A change of name or length leaves a summed volume
    // alone, while `m` alone is enough to have it worked out anew from this tank's values.
    const isCounted = tankFields.some(({ field }) => field in changes)
    // The new volumes are spread last and win over any that came with the changes.
    super.editEntityByUIParams({ ...changes, ...(isCounted && tankVolumes({ ...this.props, ...changes })) })
    const texts = this.childEntities().filter(isDbArchText)
    // Texts are matched by position, the first to the name and the second to the volume; further
    // ones are left alone.
    for (const [i, text] of texts.slice(0, 2).entries()) text.replaceAttrs(text.withContent(this.writings[i]))
    this.clearCaches()
  }
}
