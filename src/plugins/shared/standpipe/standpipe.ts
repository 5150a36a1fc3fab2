/*
 * Defines the standpipe as a drawn symbol, a circle, two circles or a disc, together with its
 * place among pipes and its property rows. Pipes are judged by system and by their height at its
 * position, which decides whether they are parted or joined and how wide a gap they leave. Changes
 * of its values made here go through write, which replaces the attributes as a whole. Its labels
 * are kept in step by followStandpipes, which it registers with the drawing.
 */
import { aboveZero } from '#database/entities/base/propertyRows.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { EditEntityAttrs, TemplateRecord } from '#database/core/objects/parametric.ts'
import type { FormatOptions, PropertyGroup, PropertyItem } from '#database/core/objects/properties.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { samePoint } from '#geometry/base/vec.ts'
import { JOINT } from '../joints/nearby.ts'
import { DbBaseWaterPipe } from '../pipes/baseWaterPipe.ts'
import { isBetween, isLevel } from '../pipes/heights.ts'
import type { ConnectionLine } from '../lines/contacts.ts'
import { DbBaseDevice, lineRefs } from '../lines/device.ts'
import { followStandpipes, labelsOf } from './linking.ts'
import { SINGLE, smallCircle, SOLID, styleOf } from './style.ts'

export interface StandpipeProps {
  /** On paper, as the next one. */
  radius: number
  /** -1 is a disc, 0 a circle, anything else a second circle within. */
  radiusOfSmallCircle: number
  /**
   * Drawing units for one unit on paper: a radius of 1.5 at 100 is drawn with 150.
   */
  drawingRatio: number
  /** Metres. */
  bottomElevation: number
  topElevation: number
  diameter: number
  material: string
  /** Shown by its labels. */
  number: string
  /** The system to which it belongs. */
  type: string
  direction: string
  drawingRotate: number
  connectPipeIds: string[]
  /** Its labels. */
  dimensionIds: string[]
}

/** Millimetres on paper. */
export const radiusLimits = { min: 0.1, max: 100 } as const
export const directions = ['unknown', 'startPointToEndPoint', 'endPointToStartPoint']
const heights = ['bottomElevation', 'topElevation']
const positive = ['diameter', 'radius']
/**
 * Names that both property methods below handle themselves. The type is missing, as it can be read
 * but not set by hand.
 */
const own = [...heights, ...positive, 'radiusOfSmallCircle', 'direction', 'number']
/**
 * Number, heights and links stay out, since they belong to the single standpipe.
 */
const formatted = ['radius', 'type', 'radiusOfSmallCircle', 'material', 'diameter', 'drawingRatio'] as const

const propertiesOf = (systems: PropertyItem['options'], radius: number): PropertyGroup => ({
  groupIntlId: 'noun.property.data',
  items: [
    {
      ...{ name: 'customedProps.type', intlId: 'standpipe.system', kind: 'select' },
      ...{ options: systems, disabled: true },
    },
    { name: 'customedProps.number', intlId: 'standpipe.number', kind: 'string' },
    { name: 'customedProps.bottomElevation', intlId: 'standpipe.bottom', kind: 'linear-unit', reload: true },
    { name: 'customedProps.topElevation', intlId: 'standpipe.top', kind: 'linear-unit', reload: true },
    { name: 'customedProps.diameter', intlId: 'standpipe.diameter', kind: 'linear-unit', ...aboveZero },
    {
      ...{ name: 'customedProps.direction', intlId: 'standpipe.direction', kind: 'select' },
      options: directions.map((value) => ({ value, labelIntlId: `standpipe.${value}` })),
    },
    { name: 'customedProps.radius', intlId: 'standpipe.radius', kind: 'linear-unit', ...radiusLimits },
    {
      name: 'customedProps.radiusOfSmallCircle',
      intlId: 'standpipe.smallRadius',
      kind: 'linear-unit',
      ...{ min: SOLID, max: radius },
    },
    { name: 'pipeLength', intlId: 'standpipe.length', kind: 'linear-unit', disabled: true },
  ],
})

/**
 * A pipe that stands upright, seen from above. It joins the pipes that end at it, and parts those of its system that pass
 * through it within its height.
 */
export class DbStandpipe extends DbBaseDevice<StandpipeProps> {
  static override readonly typeName: string = 'standpipe'
  static override readonly lineField = 'connectPipeIds[]'
  static override readonly refs: readonly RefPath[] = [
    ...lineRefs('connectPipeIds[]'),
    { path: 'customedProps.dimensionIds[]', lone: 'drop' },
  ]
  static override readonly defaultProps: object = {
    ...{ radius: 1.5, radiusOfSmallCircle: SINGLE, drawingRatio: 100, drawingRotate: 0, direction: 'unknown' },
    ...{ bottomElevation: 0, topElevation: 0, diameter: 100, material: '', number: '', type: '' },
    ...{ connectPipeIds: [], dimensionIds: [] },
  }

  override onInitialized(): void {
    super.onInitialized()
    // Labels register the same function, so the drawing has it whether a standpipe or a label is
    // there first.
    this._drawing.followers.add(followStandpipes, 'notes')
  }

  // ----- its pipes -----

  private isWithin(pipe: DbBaseWaterPipe): boolean {
    const { bottomElevation, topElevation } = this.customedProps
    return isBetween(pipe.heightAt(this.position), [bottomElevation, topElevation])
  }
  private isOfSystem(pipe: DbBaseWaterPipe): boolean {
    // A pipe without a type fits any system; blanks around the names don't count.
    const type = pipe.customedProps.type.trim()
    return !type || type === this.customedProps.type.trim()
  }
  override get isParting(): boolean {
    return true
  }
  override partsLine(line: ConnectionLine): boolean {
    return line instanceof DbBaseWaterPipe && this.isOfSystem(line) && this.isWithin(line)
  }
  /** At any height when the pipe ends here. */
  override standsOn(line: ConnectionLine): boolean {
    // System and class are asked on top of what the base class asks. A pipe that ends here within
    // JOINT is taken even when it lies above or below the standpipe.
    if (!(line instanceof DbBaseWaterPipe) || !this.isOfSystem(line) || !super.standsOn(line)) return false
    return this.isWithin(line) || line.getPoints().some((end) => samePoint(end, this.position, JOINT))
  }
  /** Pipes end at its outline. Those at its top open a simple circle. */
  override gapOn(line: ConnectionLine): number {
    const { radius, drawingRatio, radiusOfSmallCircle, topElevation } = this.customedProps
    // Other lines have no height here and get minus infinity, so they don't count as being at the
    // top.
    const height = line instanceof DbBaseWaterPipe ? line.heightAt(this.position) : -Infinity
    // With radius 1.5, ratio 100 and scale 1 the gap is 300, the full diameter; a pipe at or above
    // the top of a simple circle gets 0. A mirrored symbol has a negative scale, hence the
    // absolute value.
    const isAtTop = height > topElevation || isLevel(height, topElevation)
    return isAtTop && radiusOfSmallCircle === SINGLE ? 0 : 2 * radius * drawingRatio * Math.abs(this.attrs.sx)
  }

  override getPassiveModels(source?: string): DbEntity[] {
    // For these two commands the labels aren't handed out; otherwise they are those that name it
    // back.
    return source === 'cloneCmd' || source === 'moveVertexCmd' ? [] : labelsOf(this)
  }

  // ----- content -----

  override buildTemplateEntitiesAttributes(props: StandpipeProps): TemplateRecord[] {
    const { radius, radiusOfSmallCircle: small, drawingRatio } = props
    const circle = (size: number) => ({ typeName: ObjectNameEnum.Circle, cx: 0, cy: 0, radius: size * drawingRatio })
    if (small === SINGLE) return [circle(radius)]
    // A negative size other than SOLID is drawn by its absolute value.
    if (small !== SOLID) return [circle(radius), circle(Math.abs(small))]
    const disc = {
      ...{ typeName: ObjectNameEnum.Hatch, patternName: 'SOLID', solidFill: true, patternAngle: 0, patternScale: 1 },
      pathGraphics: JSON.stringify([[circle(radius)]]),
    }
    return [disc, circle(radius)]
  }
  override drawingRatioChange(drawingRatio: number): void {
    // A ratio of 0, below it or NaN is ignored, as the symbol couldn't be drawn with it.
    if (drawingRatio > 0) this.write({ drawingRatio })
  }

  /** What stands before the numbers of a system on labels. */
  prefixOf(_type: string): string | undefined {
    // As long as a subclass gives no code, the prefixes of labels stay untouched when the type
    // changes.
    return undefined
  }

  /** The systems by the names that the user sees. */
  protected get systems(): PropertyItem['options'] {
    return []
  }

  // ----- values -----

  write(changes: Partial<StandpipeProps>): void {
    // Builds new objects and leaves the old ones as they were, so a state held elsewhere for
    // comparison isn't altered.
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.customedProps, ...changes } })
  }
  override getEditEntityAttrs(): EditEntityAttrs {
    return { cmdKey: 'updateStandpipe' }
  }
  override getProperty(): PropertyGroup[] {
    return [...super.getProperty({ withShapes: false }), propertiesOf(this.systems, this.customedProps.radius)]
  }
  /** Heights are shown in millimetres. */
  override getPropertyByKey(key: string): unknown {
    const { customedProps: props } = this
    const name = key.replace(/^customedProps\./, '')
    // Rounded to a thousandth of a millimetre, which removes the noise of floating point:
    // 0.30000000000000004 metres are shown as 300.
    const shown = (metres: number) => Math.round(metres * 1e6) / 1e3
    if (name === 'pipeLength') return shown(Math.abs(props.topElevation - props.bottomElevation))
    if (heights.includes(name)) return shown(props[name as 'topElevation'])
    return own.includes(name) || name === 'type' ? props[name as 'type'] : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const name = key.replace(/^customedProps\./, '')
    if (!own.includes(name)) {
      // The two rows that are disabled in the panel are ignored here too.
      if (name !== 'pipeLength' && name !== 'type') super.setProperty(key, value)
      return
    }
    if (name === 'number' || name === 'direction') {
      this.write({ [name]: String(value ?? '') })
      return
    }
    const number = Number(value)
    // An empty text becomes 0 through Number, so it sets a height to 0 but leaves diameter and
    // radius alone.
    if (!Number.isFinite(number) || (positive.includes(name) && !(number > 0))) return
    // The inner circle must stay inside the outer one. At radius 1.5 an inner 1.2 is taken and 1.5
    // refused, while SOLID passes as a mark. A new radius recomputes the inner value from its
    // style, so both are written together.
    const { radius, radiusOfSmallCircle: small } = this.customedProps
    if (name === 'radius') {
      const { min, max } = radiusLimits
      if (number >= min && number <= max)
        this.write({ radius: number, radiusOfSmallCircle: smallCircle(styleOf(small), number) })
    } else if (name !== 'radiusOfSmallCircle') this.write({ [name]: heights.includes(name) ? number / 1000 : number })
    else if (number === SOLID || (number >= 0 && number < radius)) this.write({ radiusOfSmallCircle: number })
  }
  override format(baseModel: DbEntity, options?: FormatOptions): void {
    super.format(baseModel, options)
    // Values pass only between standpipes of the same type name, so a subclass doesn't take on
    // those of another.
    if (!isDbStandpipe(baseModel) || baseModel.typeName !== this.typeName) return
    const its = baseModel.customedProps
    this.write(Object.fromEntries(formatted.map((name) => [name, its[name]])))
  }
}

export const isDbStandpipe = (object: unknown): object is DbStandpipe => object instanceof DbStandpipe
