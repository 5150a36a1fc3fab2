/*
 * Places extinguishers together with a box, a label and, where there is a radius, a circle of
 * protection. `aroundExtinguisher` computes these from the panel's values and a place; the jig
 * uses it for `around`, and again in `children` for what is stored. `madeAt` links the two halves:
 * `placed` remembers the place there and `onEnd` reads `children`, so `placed` has to run first.
 * The command then creates the extinguisher and attaches the rest to it as children in the same
 * transaction.
 */
import { BaseCmd } from '#commands/framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '#commands/framework/commitChanges.ts'
import type { Keyword } from '#commands/framework/input/vocabulary.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { toRadian } from '#geometry/base/angle.ts'
import type { PolylineItem } from '#geometry/base/types.ts'
import { add, rotateVector } from '#geometry/base/vec.ts'
import type { Placed } from '../../../shared/placing/placed.ts'
import { symbolRatio } from '../../../shared/placing/symbolRatio.ts'
import { fetchSymbol } from '../../../shared/symbols/fetchSymbol.ts'
import { WaterType } from '../../names.ts'
import type { DbExtinguisher } from '../../objects/extinguisher/extinguisher.ts'
import { type ExtinguisherLayout, extinguisherFields } from '../../panels/outside/extinguisherFields.ts'
import { RADIUS_UNITS } from '../../panels/outside/extinguisherRules.ts'
import type { BackToLine } from './besideLine.ts'
import { BesideLineJig } from './besideLineJig.ts'
import { fireLayerId } from './fireLayer.ts'

const METRE = 1000
/** From the box to the label, in heights of its letters. */
const BELOW = 1.5
/** Dashes of the circle, in a drawing of 1:1. */
const DASH_SCALE = 0.2

/** The box in its size, the circle of protection, the label. */
export function aroundExtinguisher(
  params: Pick<ExtinguisherLayout, 'boxWidth' | 'boxLength' | 'protectiveRadius' | 'model' | 'number' | 'fontHeight'>,
  { position, rotate, isMirrored }: BackToLine,
  ratio: number,
): TemplateRecord[] {
  const { boxWidth, boxLength, protectiveRadius, model, number, fontHeight } = params
  // The height is given as on paper and grows with the ratio: 3.5 at 100 gives letters of 350.
  const fontSize = Number(fontHeight) * ratio
  // One sign moves both the box and the label to the other side of the line.
  const depth = isMirrored ? -Number(boxWidth) : Number(boxWidth)
  const half = Number(boxLength) / 2
  // Works in the box's own system: x runs along the line, y away from it, and the origin is the
  // middle of the back.
  const at = (x: number, y: number) => add(position, rotateVector({ x, y }, toRadian(rotate)))
  const corners = [at(-half, 0), at(half, 0), at(half, depth), at(-half, depth)]
  // The corners go round the box in order; the modulo leads the fourth side back to the first
  // corner.
  const dataArray = corners.map(
    (startPoint, i): PolylineItem => ({
      ...{ type: 'line', startPoint, endPoint: corners[(i + 1) % 4], startWidth: 0, endWidth: 0 },
    }),
  )
  // Divided by RADIUS_UNITS the radius is in metres, which is also how `placed` stores it; a
  // change of the unit has to be made in both.
  const radius = (Number(protectiveRadius) / RADIUS_UNITS) * METRE
  const dashed = { lineType: 'DASHED', lineTypeScale: DASH_SCALE * ratio }
  const circle = { typeName: ObjectNameEnum.Circle, cx: position.x, cy: position.y, radius, ...dashed }
  // The label stands beyond the front of the box. With a depth of 200 and letters of 350 it is at
  // 200 + 1.5 × 350 = 725, and mirrored at -725. A depth of 0 has no sign, so the label would then
  // stand on the line itself.
  const text = { delta: deltaOf(`${model}×${number}`), position: at(0, depth + Math.sign(depth) * BELOW * fontSize) }
  // A radius that is 0 or not a number leaves the circle out.
  return [
    { typeName: ObjectNameEnum.PolylinePlus, closed: true, dataArray },
    ...(radius > 0 ? [circle] : []),
    { typeName: ObjectNameEnum.MultiText, ...text, fontSize, rotate, alignment: 'middle', verticalMode: 2 },
  ]
}

class LayoutExtinguisherJig extends BesideLineJig<ExtinguisherLayout> {
  readonly fields = extinguisherFields
  protected override readonly panelKey = 'layoutExtinguisher'
  protected readonly gap = 0
  private isLineMode = false
  /** Of the one that was made last. */
  private madeAt?: BackToLine

  protected get isAlongLine(): boolean {
    return this.isLineMode
  }
  /**
   * The keyword offers the mode one is not in, and taking it starts the placing anew in that mode.
   */
  protected override get ownKeywords(): Keyword[] {
    const handle = () => {
      this.isLineMode = !this.isLineMode
      this.begin()
    }
    const intlId = this.isLineMode ? 'wsd.extinguisher.anywhere' : 'wsd.extinguisher.alongLine'
    return [{ intlId, abbreviation: 'L', skipEnter: true, handle }]
  }
  override onPrepare(): void {
    super.onPrepare()
    this.fetch()
  }
  protected override onParamsChanged(changes: Partial<ExtinguisherLayout>): void {
    super.onParamsChanged(changes)
    if (changes.symbolId) this.fetch()
  }
  private fetch(): void {
    fetchSymbol(this.drawing, this.symbolId, () => this.isRunning && this.update())
  }

  /** The panel's scale counts for a drawing of this ratio. */
  private get size(): number {
    // A scale below 10 is multiplied by the ratio of the drawing, a larger one is used as it
    // stands: at a ratio of 100, 3 gives 300, and 300 stays 300.
    return Number(this.params.scale) * (Number(this.params.scale) < 10 ? symbolRatio(this) : 1)
  }
  protected override get middle(): number {
    return Number(this.params.boxWidth) / 2
  }
  protected placed(place: BackToLine): Placed {
    // Kept for `children`, which needs the place after the record has been handed over.
    this.madeAt = place
    const { position, rotate, isMirrored } = place
    // The measures and model of the box are left out of the extinguisher's properties; the box is
    // stored as a child of its own.
    const { boxWidth: _width, boxLength: _length, boxModel: _model, protectiveRadius, ...props } = this.params
    const { middle } = this
    // Moves the symbol from the line to the middle of the box: with a width of 200 it goes 100
    // aside, or 100 to the other side if mirrored, turned along with the line.
    const aside = rotateVector({ x: 0, y: isMirrored ? -middle : middle }, toRadian(rotate))
    const { size } = this
    return {
      ...{ typeName: WaterType.EXTINGUISHER, position: add(position, aside), rotate, sx: size, sy: size, sz: 1 },
      customedProps: { ...props, scale: size, protectiveRadius: Number(protectiveRadius) / RADIUS_UNITS },
    }
  }
  protected override around(place: BackToLine): TemplateRecord[] {
    // The colour is added here and not in `aroundExtinguisher`, so the stored children do not take
    // on that of the preview.
    const look = { color: DEFAULT_COLOR.previewColor }
    return aroundExtinguisher(this.params, place, symbolRatio(this)).map((record) => ({ ...record, ...look }))
  }
  get children(): TemplateRecord[] {
    // The panel knows the text style by name, the label needs its id. If the drawing has no style
    // of that name, the label is stored without one.
    const style = this.drawing.textStyles.find(({ attrs }) => attrs.name === this.params.fontStyle)
    const records = this.madeAt ? aroundExtinguisher(this.params, this.madeAt, symbolRatio(this)) : []
    const isLabel = ({ typeName }: TemplateRecord) => typeName === ObjectNameEnum.MultiText
    return records.map((record) => (style && isLabel(record) ? { ...record, textStyleId: style.selId } : record))
  }
}

/** Extinguishers with their box, their label and what they protect, each as one step. */
export default class LayoutExtinguisherCmd extends BaseCmd<Placed> {
  override initJig(attrs: this['attrs']) {
    return new LayoutExtinguisherJig(attrs)
  }
  override onEnd(placed?: Placed): Promise<unknown> | undefined {
    const jig = this.jig as LayoutExtinguisherJig | undefined
    if (!placed || !jig) return undefined
    const { typeName, ...attrs } = placed
    const { drawing } = this
    return commitChanges(this, 'LayoutExtinguisherCmd', [], (transaction) => {
      // Extinguisher and children share `look` and so the layer: the one for fire devices, or else
      // the current one.
      const layerId = fireLayerId(transaction) ?? drawing.currentLayer?.selId
      const look = { ...newEntityAttrs(drawing), layerId }
      const extinguisher = transaction.newEntity<DbExtinguisher>(typeName, { ...look, ...attrs })
      // The children need the id of the extinguisher as their parent, so it has to be created
      // before them.
      const children = jig.children.map(({ typeName: kind, ...record }) =>
        drawing.createTempEntity<DbEntity>(String(kind), { ...look, ...record, parent_id: extinguisher.selId }),
      )
      extinguisher.addChildEntities(children)
    })
  }
}
