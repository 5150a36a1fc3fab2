/*
 * Models a vent as an entity with stored sizes, air volume and texts, which can stand on an air
 * duct. Sizes are kept in `customedProps` and again as the scale of the symbol, and the throat
 * speed is derived from sizes, volume and open share. `editEntityByUIParams` keeps all of these in
 * step and then calls `updateAnos`, which rewrites the texts; a change of placement ends there
 * too. The fields decide by `isCircle` and `withText` what the panel asks for.
 */
import { equal } from '#common/objects.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { isDbAnnotation } from '#database/entities/annotation/annotation.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { MatrixRecord } from '#geometry/base/types.ts'
import type { ConnectionLine } from '#plugins/shared/lines/contacts.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { amount, rotateField, symbolField, yesNo } from '#plugins/shared/objects/fields.ts'
import { DbSymbolDevice } from '#plugins/shared/objects/symbolDevice.ts'
import {
  HvacType,
  type FontPosition,
  fontPositionEnum,
  HavcFolderNameEnum,
  SystemNameEnum,
  VentFolderEnum,
} from '../../names.ts'
import { getPipelineLayer } from '../../settings/ductSetting.ts'
import { hvacOptions } from '../../settings/translated.ts'
import { isDbAirDuct, isPtOnDuct } from '../ducts/airDuct.ts'
import { followAirSystems, type OfAirSystem } from '../systems.ts'
import { throatSpeed } from './airSpeed.ts'
import { ventText } from './texts.ts'

export interface VentProps {
  /** Its air system. */
  system: string
  /** The folder of its symbol, by which it has its layer. */
  parent: string
  /** Of a round one the diameter. */
  length: number
  /**
   * Of a round one `editEntityByUIParams` sets it to the length, so that both sides agree.
   */
  width: number
  height: number
  /** One side follows the other. */
  lockScale?: boolean
  isCircle: boolean
  withText: boolean
  textPosition: FontPosition
  /** From its edge. */
  textDistance: number
  /** Cubic metres an hour. */
  ventAirVolume: number
  areaCoefficient: number
  /** Metres a second; 0 when nothing flows. */
  throatWindSpeed: number
  /**
   * The duct on which it stands; `lineField` and `refs` below name this field as a string.
   */
  airDuctId?: string
  /** By how much the axes were turned in which it was drawn, and its texts are read; degrees. */
  layout?: number
}

type VentValues = VentProps & { symbolId: string; rotate: number }

const size = { min: 1, max: 100_000, unit: 'mm' }
// Old records and new panels may lack it.
const isRound = ({ isCircle }: VentValues) => Boolean(isCircle)
/**
 * Together with `isRound` it splits the fields, so that `length` is shown either as a diameter or
 * as a length, never as both.
 */
const isAngular = ({ isCircle }: VentValues) => !isCircle
const isLabelled = ({ withText }: VentValues) => withText

/** What is asked of every vent. */
export const ventFields: readonly ParamField<VentValues>[] = [
  symbolField('hvac', HavcFolderNameEnum.Vent),
  {
    ...{ field: 'system', message: 'word.system', kind: 'select', default: SystemNameEnum.AirSupply },
    options: hvacOptions(SystemNameEnum),
  },
  { ...amount('length', 'word.diameter', { ...size, default: 400 }), when: isRound },
  { ...amount('length', 'word.length', { ...size, default: 400 }), when: isAngular },
  { ...amount('width', 'word.width', { ...size, default: 400 }), when: isAngular },
  { ...yesNo('lockScale', 'hvac.vent.lockScale'), when: isAngular },
  amount('height', 'word.height', { ...size, min: 0, default: 100 }),
  amount('ventAirVolume', 'hvac.vent.volume', { default: 1000, max: 1e9, unit: 'm³/h' }),
  amount('areaCoefficient', 'hvac.vent.openArea', { default: 1, min: 0.01, max: 1, step: 0.05 }),
  { ...yesNo('withText', 'hvac.vent.withText'), default: true },
  {
    ...{ field: 'textPosition', message: 'hvac.vent.textPosition', kind: 'select', default: fontPositionEnum.Up },
    options: Object.values(fontPositionEnum).map((value) => ({ value, message: `hvac.vent.text.${value}` })),
    when: isLabelled,
  },
  { ...amount('textDistance', 'hvac.vent.textDistance', { default: 50, max: 10_000, unit: 'mm' }), when: isLabelled },
]

/** One side after the other was changed, which was so long. */
export const sideAfter = (side: number, before: number, now: number): number =>
  before > 0 ? Math.round((side * now) / before) : side

/** Symbols are drawn so large. */
const SYMBOL = 1000
/** From the middle of a duct to a vent at its edge. */
const WIDEST = 2000

/** Where air leaves a duct or enters it. */
export class DbVent extends DbSymbolDevice implements OfAirSystem {
  static override readonly typeName: string = HvacType.VENT
  static override readonly lineField = 'airDuctId'
  static override readonly refs: readonly RefPath[] = lineRefs('airDuctId')
  /**
   * A record made from these has no air and no visible texts, whereas the fields above offer 1000
   * m³/h and texts switched on.
   */
  static override readonly defaultProps: object = {
    ...{ system: SystemNameEnum.AirSupply, parent: VentFolderEnum.SQUARE, length: 400, width: 400, height: 100 },
    ...{ isCircle: false, withText: false, textPosition: fontPositionEnum.Up, textDistance: 50 },
    ...{ ventAirVolume: 0, areaCoefficient: 1, throatWindSpeed: 0 },
  }
  /**
   * The rotation is added here and not in `ventFields`, so that list can be used without it.
   */
  readonly fields = [...ventFields, rotateField]

  override onInitialized(): void {
    super.onInitialized()
    for (const phase of ['joints', 'areas'] as const) this._drawing.followers.add(followAirSystems, phase)
  }
  systemIn({ system }: VentProps): string {
    return system
  }
  override get panelKey(): string {
    return 'ventPanel'
  }
  protected override get sizeFields(): readonly string[] {
    return ['length', 'width', 'height']
  }
  override getDefaultLayer(): LayerAttrs {
    // The layer depends on the folder of the symbol as well as on the system.
    const { system, parent } = this.customedProps as VentProps
    return getPipelineLayer(system, parent, this._drawing) as LayerAttrs
  }

  override get reach(): number {
    return WIDEST
  }
  /**
   * Being within `reach` is not enough: the line must be an air duct and the vent's position must
   * lie on it.
   */
  override standsOn(line: ConnectionLine): boolean {
    return isDbAirDuct(line) && isPtOnDuct(line, this.position)
  }

  /**
   * Length and width are held back from the base class, since they also set the scale, may pull
   * each other along and change the speed.
   */
  override editEntityByUIParams({ length, width, ...changes }: Partial<VentValues>): void {
    super.editEntityByUIParams(changes)
    // Taken after the base class has written, so a new air volume or open share is already in
    // `before` when the speed is worked out.
    const { attrs } = this
    const before: VentProps = attrs.customedProps
    // An undefined or zero size adds nothing, so the old one stays.
    const props: VentProps = { ...before, ...(length && { length }), ...(width && { width }) }
    // With locked sides a vent of 400 × 200 given a length of 600 gets a width of 200 × 600 / 400
    // = 300. If both sides are given, neither follows the other.
    if (props.lockScale && length && !width) props.width = sideAfter(before.width, before.length, length)
    if (props.lockScale && width && !length) props.length = sideAfter(before.length, before.width, width)
    // Comes after the locked sides, so a round vent ends with the diameter in both whatever was
    // typed as width.
    if (props.isCircle) props.width = props.length
    // Needs the final sizes, hence its place after them. For 1000 m³/h through 400 × 400, fully
    // open, it is 1000 / (160000 × 0.0036), rounded to 1.74. Without air there is no speed, which
    // is stored as 0.
    props.throatWindSpeed = throatSpeed(props) ?? 0
    // The old signs are kept so that a mirrored vent stays mirrored: a length of 600 with an sx of
    // -0.4 gives -0.6.
    const [sx, sy] = [Math.sign(attrs.sx) * props.length, Math.sign(attrs.sy) * props.width]
    this.replaceAttrs({ ...attrs, sx: sx / SYMBOL, sy: sy / SYMBOL, customedProps: props })
    this.updateAnos()
  }

  /** Its texts say what it is, and stand beside it to be read. */
  updateAnos(skipChangedKeys?: boolean): void {
    const { parentId } = this
    const { position, rotate, customedProps } = this.attrs
    // Each text is worked out from its own name and font size, so the order of the children does
    // not matter.
    for (const text of this.childEntities().filter(isDbAnnotation)) {
      const next = {
        ...text.attrs,
        ...ventText(this._drawing, customedProps as VentProps, { position, rotate, parentId }, text.attrs),
      }
      // Texts that would stay the same are not written again.
      if (!equal(next, text.attrs)) text.replaceAttrs(next, skipChangedKeys)
    }
    this.clearCaches()
  }
  protected override writePlacement(place: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean) {
    // Has to come first, as the texts are placed by the position and rotation it writes.
    super.writePlacement(place, tf, skipChangedKeys)
    this.updateAnos(skipChangedKeys)
  }
}

export const isDbVent = (object: unknown): object is DbVent => object instanceof DbVent

/** As large as its values say. */
export const ventScale = ({ length, width, isCircle }: Pick<VentProps, 'length' | 'width' | 'isCircle'>) => ({
  ...{ sx: length / SYMBOL, sy: (isCircle ? length : width) / SYMBOL, sz: 1 },
})
