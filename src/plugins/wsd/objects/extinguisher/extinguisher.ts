/*
 * Draws a group of extinguishers as copies of one library symbol, set in a row about the position
 * of the entity, and lists the values that can be edited. The symbol's id is kept in the custom
 * props, and the template is built from there. The label is no part of that template: it is a text
 * among the child entities, with a grip of its own. An edit first passes through the base class,
 * which stores the values, and then rewrites the label from the stored ones, so that order has to
 * stay.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import { RefIdType } from '#database/core/objects/enums.ts'
import type { TemplateRecord } from '#database/core/objects/parametric.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { type CustomAttrs, DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import type { DbBaseExtract } from '#database/entities/block/definition.ts'
import { deltaOf } from '#database/entities/text/delta.ts'
import { isDefaultBbox } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { copyPoint } from '#geometry/base/vec.ts'
import { WaterType } from '../../names.ts'
import { amount, symbolField, yesNo } from '../../../shared/objects/fields.ts'
import { withFields } from '../../../shared/objects/withFields.ts'
import {
  extinguisherDegrees,
  extinguisherFontHeights,
  extinguisherFontStyle,
  extinguisherModels,
  ExtinguisherType,
} from './tables.ts'

/** Shows as many symbols as there are extinguishers; any other way shows one. */
const SIDE_BY_SIDE = '1'

export interface ExtinguisherProps {
  symbolId: string
  type: ExtinguisherType
  model: string
  degree: string
  /**
   * May be text, so it is passed through Number before it is counted with.
   */
  number: number | string
  layoutDimensionWays: string
  /** Metres. */
  protectiveRadius: number
  /**
   * Multiplies the letter height: a height of 3.5 at scale 100 gives letters of 350.
   */
  scale: number
  fontStyle: string
  fontHeight: string
}

/**
 * One field for each kind, all writing to the same prop "model". The condition lets through only
 * the one whose kind is chosen, so the list never offers a model of another kind.
 */
const modelFields = (Object.keys(ExtinguisherType) as (keyof typeof ExtinguisherType)[]).map(
  (kind): ParamField<ExtinguisherProps> => ({
    ...{ field: 'model', message: 'wsd.extinguisher.model', kind: 'select', default: '' },
    options: extinguisherModels[kind].map((value) => ({ value })),
    when: ({ type }) => type === ExtinguisherType[kind],
  }),
)
/**
 * The extra isRow is a switch for the panel alone: panelValues derives it from
 * layoutDimensionWays, and editEntityByUIParams turns it back before anything is stored.
 */
const fields: readonly ParamField<ExtinguisherProps & { isRow: boolean }>[] = [
  {
    ...{ field: 'type', message: 'wsd.extinguisher.type', kind: 'select', default: ExtinguisherType.hand },
    options: Object.entries(ExtinguisherType).map(([name, value]) => ({ value, message: `wsd.extinguisher.${name}` })),
  },
  ...(modelFields as ParamField<ExtinguisherProps & { isRow: boolean }>[]),
  {
    ...{ field: 'degree', message: 'wsd.extinguisher.degree', kind: 'select', default: '1A' },
    options: extinguisherDegrees.map((value) => ({ value })),
  },
  amount('number', 'wsd.extinguisher.number', { default: 1, min: 1, max: 50 }) as never,
  yesNo('isRow', 'wsd.extinguisher.row'),
  amount('scale', 'word.scale', { default: 100, min: 1, max: 10_000 }),
  {
    ...{ field: 'fontHeight', message: 'noun.property.textHeight', kind: 'select', default: '3.5' },
    options: extinguisherFontHeights.map((value) => ({ value })),
  },
  {
    ...{ field: 'fontStyle', message: 'word.textStyle', kind: 'select', default: 'STANDARD' },
    options: extinguisherFontStyle.map((value) => ({ value })),
  },
  symbolField('wsd', '灭火器'),
]
export { fields as extinguisherRows }

/** What the label says. */
const labelText = ({ model, number }: ExtinguisherProps) => `${model}×${number}`

/** Extinguishers that stand at one place, with a label that can be dragged by itself. */
export class DbExtinguisher extends withFields(DbCustomBlockEntity<ExtinguisherProps>) {
  static override readonly typeName: string = WaterType.EXTINGUISHER
  /**
   * Has to name the place to which beforeSetAttrs moves the id.
   */
  static override readonly refs: readonly RefPath[] = [{ path: 'customedProps.symbolId', type: RefIdType.Symbol }]
  static override readonly defaultProps: object = {
    ...{ type: ExtinguisherType.hand, model: extinguisherModels.hand[3], degree: '1A', number: 1, scale: 100 },
    ...{ layoutDimensionWays: SIDE_BY_SIDE, protectiveRadius: 10, fontStyle: 'STANDARD', fontHeight: '3.5' },
  }
  readonly fields = fields

  /** Its look is its own, and not that of the symbol. */
  override beforeSetAttrs(record: CustomAttrs<any>): CustomAttrs<any> {
    // A symbol id given beside the custom props is moved into them, and cleared where it was. One
    // that the custom props already hold wins, as they are spread last.
    const filled = super.beforeSetAttrs(record)
    const { symbolId } = filled
    if (!symbolId) return filled
    const customedProps = { symbolId, ...filled.customedProps }
    return { ...filled, symbolId: undefined, customedProps }
  }
  private get props(): ExtinguisherProps {
    return this.customedProps
  }

  override buildTemplateEntitiesAttributes(props: ExtinguisherProps): TemplateRecord[] {
    const { symbolId, layoutDimensionWays, number } = props
    const symbol = this._drawing.getSymbol(symbolId) as DbBaseExtract | undefined
    const box = symbol?.bbox()
    // Without a symbol, or with one that has no extent, there is no width to space the copies by,
    // so nothing is drawn.
    if (!box || isDefaultBbox(box)) return []
    // Rounded and kept within 1 to 50; zero and text that is no number both count as 1. So '3'
    // gives 3, 80 gives 50 and 'x' gives 1.
    const count = layoutDimensionWays === SIDE_BY_SIDE ? Math.min(50, Math.max(1, Math.round(Number(number)) || 1)) : 1
    return Array.from({ length: count }, (_, i) => {
      // The step is the width of the symbol's box, so neighbours touch, and the row is centred on
      // the origin. Three symbols 400 wide stand at -400, 0 and 400.
      const position = { x: (i - (count - 1) / 2) * (box.maxX - box.minX), y: 0 }
      return { typeName: ObjectNameEnum.BlockReference, symbolId, position }
    })
  }

  // ----- label -----

  private get label(): DbEntity | undefined {
    // The first text among the children; there may be none, and every user of it has to allow for
    // that.
    return this.childEntities().find(({ isText }) => isText)
  }
  override getGripPoints(): GripPoint[] {
    const { label } = this
    // The order matters to moveGripPointsAt: 0 is the entity, 1 the label. Copies are handed out,
    // so changing a grip does not change the stored positions.
    return [this.attrs.position, ...(label ? [label.attrs.position] : [])].map(copyPoint)
  }
  override moveGripPointsAt(index: number, newPos: Point): void {
    const { label } = this
    if (index === 0) super.moveGripPointsAt(0, newPos)
    else if (label) {
      // The label is changed directly and not through the attributes of this entity, so the caches
      // are cleared by hand.
      label.replaceAttrs({ ...label.attrs, position: copyPoint(newPos) })
      this.clearCaches()
    }
  }

  // ----- values -----

  override panelValues(): Record<string, unknown> {
    return { ...super.panelValues(), isRow: this.props.layoutDimensionWays === SIDE_BY_SIDE }
  }
  override editEntityByUIParams({ isRow, ...changes }: Partial<ExtinguisherProps> & { isRow?: boolean }): void {
    // Finds the name of the newly chosen kind from its value, since the models are listed by name.
    // If no model comes with the change, the first of that kind is taken, as the former one
    // belongs to another list: type '2' gives 'MFT/ABC20'.
    const kind = Object.entries(ExtinguisherType).find(([, value]) => value === changes.type)?.[0]
    if (kind && !changes.model) changes.model = extinguisherModels[kind as 'hand'][0]
    // Left alone when the switch was not touched, so other edits keep the way it is shown.
    if (isRow !== undefined) changes.layoutDimensionWays = isRow ? SIDE_BY_SIDE : '2'
    super.editEntityByUIParams(changes)
    this.writeLabel(changes)
  }
  /** Its letters stay as they are where nothing was chosen for them. */
  private writeLabel({ model, number, fontHeight, fontStyle }: Partial<ExtinguisherProps>): void {
    const { label, props } = this
    if (!label) return
    const text = labelText(props)
    // An annotation takes its text as a plain format string, other texts take a delta.
    const content = label.typeName === ObjectNameEnum.Annotation ? { format: text } : { delta: deltaOf(text) }
    // Looked up by name in this drawing; if it has no such style, the label keeps its own.
    const style = this._drawing.textStyles.find(({ attrs }) => attrs.name === fontStyle)
    // Each part is spread in only when it applies. The text is rewritten for a new model or
    // number, which includes a new kind, because that brings a model with it.
    label.replaceAttrs({
      ...label.attrs,
      ...((model !== undefined || number !== undefined) && content),
      ...(Number(fontHeight) > 0 && { fontSize: Number(fontHeight) * props.scale }),
      ...(style && { textStyleId: style.selId }),
    })
    this.clearCaches()
  }
}
