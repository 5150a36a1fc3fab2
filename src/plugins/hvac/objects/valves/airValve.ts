/*
 * Models a valve in an air duct, or the cap on an upright one, as an entity with stored values, a
 * panel and a place between ducts. The values live in `customedProps`, while position, rotation
 * and scale lie beside them in the attributes, so a change of size has to write both. Ducts reach
 * it through `jointOf`, `setJoint` and `exchangeRuns`, the panel through `editEntityByUIParams`.
 * Changes of the joint, the panel or the placement end in `updateAnos`, which works out the code
 * and wall lines anew from the new attributes. Whether the name holds the word for a cap decides
 * which fields, scale and mouths apply.
 */
import { equal } from '#common/objects.ts'
import { $intl } from '#common/program/messages.ts'
import { tell } from '#common/program/notify.ts'
import type { ParamField } from '#common/program/paramFields.ts'
import { shownName } from '#common/storedNames.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { PropertyGroup } from '#database/core/objects/properties.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { isDbAnnotation } from '#database/entities/annotation/annotation.ts'
import type { CustomAttrs, PropertyOptions } from '#database/entities/block/customBlockEntity.ts'
import type { Placement } from '#database/entities/block/placement.ts'
import { directionAngle, toDegree, toRadian, unitAt } from '#geometry/base/angle.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { along, dot, negate, sub } from '#geometry/base/vec.ts'
import type { Arm, Joint, Run } from '#plugins/shared/fittings/contacts.ts'
import { DbBaseFitting, fitStraight } from '#plugins/shared/fittings/fitting.ts'
import { linked } from '#plugins/shared/lines/contacts.ts'
import { amount, heightField, symbolField, yesNo } from '#plugins/shared/objects/fields.ts'
import { withFields } from '#plugins/shared/objects/withFields.ts'
import { HvacType, HavcFolderNameEnum, LayerCategory, type LayerCategoryName, SystemNameEnum } from '../../names.ts'
import { hvacOptions } from '../../settings/translated.ts'
import { isAtLevelOf, isDbAirDuct } from '../ducts/airDuct.ts'
import { type Flanged, followFlanges, passiveFlanges } from '../ducts/flanges.ts'
import { ductLayer } from '../ducts/look.ts'
import { followAirSystems, type OfAirSystem } from '../systems.ts'
import { codeText, sideLines } from './content.ts'
import { followUprightDucts } from './following.ts'

export interface AirValveProps {
  /** Its air system. */
  system: string
  /** That of its symbol, by which a cap is known. */
  name: string
  /** What is bought; without it what its symbol is called. */
  model?: string
  /** Along the duct; of a cap the diameter. */
  length: number
  width: number
  height: number
  elevation: number
  /** Whether the walls of the duct go on through it. */
  airDuctWithSideLine: boolean
  code: string
  isCode: boolean
  /** The ducts on its two sides; of a cap the upright one below it. */
  ends: { airDuctId?: string }[]
  /** Of the soft connection of a fan, which is laid by it: the fan and its mouth. */
  fanId?: string
  fanPort?: number
  /** By how much the axes were turned in which it was drawn, and its code is read; degrees. */
  layout?: number
}

export type AirValveValues = AirValveProps & { symbolId: string }

const CAP = '风帽'
/**
 * The word may stand anywhere in the name, as in 圆形风帽. A missing name gives false, so a valve
 * without one counts as a damper.
 */
export const isCapName = (name: string | undefined): boolean => name?.includes(CAP) ?? false
const isDamper = ({ name }: AirValveValues) => !isCapName(name)

const modelField: ParamField<AirValveValues> = {
  ...{ field: 'model', message: 'hvac.airValve.model', kind: 'text', default: '' },
}

/**
 * Spread into the amounts below, where a later key wins: the height sets its own `min` of 0 over
 * the 1 given here.
 */
const size = { min: 1, max: 100_000, unit: 'mm' }

/** What is asked of every damper and cap. */
export const airValveFields: readonly ParamField<AirValveValues>[] = [
  symbolField('hvac', HavcFolderNameEnum.AirValve),
  modelField,
  {
    ...{ field: 'system', message: 'word.system', kind: 'select', default: SystemNameEnum.AirSupply },
    options: hvacOptions(SystemNameEnum),
  },
  { ...amount('length', 'word.diameter', { ...size, default: 300 }), when: ({ name }) => isCapName(name) },
  { ...amount('length', 'word.length', { ...size, default: 300 }), when: isDamper },
  { ...amount('width', 'word.width', { ...size, default: 400 }), when: isDamper },
  amount('height', 'word.height', { ...size, min: 0, default: 200 }),
  { ...heightField, message: 'word.elevation' },
  { ...yesNo('airDuctWithSideLine', 'hvac.airValve.withSides'), when: isDamper },
  yesNo('isCode', 'hvac.airValve.showCode'),
  { field: 'code', message: 'hvac.airValve.code', kind: 'text', default: '', when: ({ isCode }) => isCode },
]

/** Symbols of dampers are drawn so long, those of caps as long as wide. */
const SYMBOL = { length: 500, width: 1000 }

/** As large as its values say. */
export function airValveScale({ name, length, width }: Pick<AirValveProps, 'name' | 'length' | 'width'>) {
  // A cap of 300 gives sx = sy = 300 / 1000 = 0.3. A damper 300 long and 400 wide gives sx = 300 /
  // 500 = 0.6 and sy = 400 / 1000 = 0.4. The sign of a mirrored symbol is not in the result;
  // `editEntityByUIParams` puts it back.
  const isCap = isCapName(name)
  const sx = length / (isCap ? SYMBOL.width : SYMBOL.length)
  return { sx, sy: isCap ? sx : width / SYMBOL.width, sz: 1 }
}

/** What regulates or shuts a duct and sits between two pieces of it, or the cap of an upright one. */
export class DbAirValve extends withFields(DbBaseFitting<any>) implements Flanged, OfAirSystem {
  static override readonly typeName: string = HvacType.AIR_VALVE
  static override readonly refs: readonly RefPath[] = [
    { path: 'customedProps.ends[].airDuctId', lone: 'drop' },
    { path: 'customedProps.fanId', lone: 'drop' },
  ]
  /**
   * The two empty `ends` stand for two free mouths, in the order in which `jointOf` lists them.
   */
  static override readonly defaultProps: object = {
    ...{ system: SystemNameEnum.AirSupply, name: '', length: 300, width: 400, height: 200, elevation: 0 },
    ...{ airDuctWithSideLine: false, code: '', isCode: false, ends: [{}, {}] },
  }
  /**
   * `getProperty` compares this very array by identity, so a subclass with fields of its own gets
   * the groups of the base class unchanged.
   */
  readonly fields = airValveFields

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followFlanges, 'hosted')
    this._drawing.followers.add(followUprightDucts, 'hosted')
    for (const phase of ['joints', 'areas'] as const) this._drawing.followers.add(followAirSystems, phase)
  }
  override get panelKey(): string {
    return 'airValvePanel'
  }
  protected override get sizeFields(): readonly string[] {
    return ['length', 'width', 'height']
  }
  override getDefaultLayer(): LayerAttrs {
    return ductLayer(this.props.system, this.layerCategory, this._drawing)
  }
  /** The part of the air system on whose layer it lies. */
  get layerCategory(): LayerCategoryName {
    return LayerCategory.AirValve
  }
  get props(): AirValveProps {
    return this.customedProps as AirValveProps
  }
  get flangeStyle(): string {
    return this.props.system
  }
  /**
   * Reads the system from the values handed in, not from the entity, so it can answer for values
   * other than the current ones.
   */
  systemIn({ system }: AirValveProps): string {
    return system
  }
  takeSystem(system: string): void {
    this.updateCustomedProps((props) => void (props.system = system))
  }
  isAirCap(): boolean {
    return isCapName(this.props.name)
  }

  // ----- its place -----

  /** The first mouth is on the left of the symbol, also in a mirror. */
  protected jointOf({ position: center, rotate, sx, customedProps }: CustomAttrs<any>): Joint {
    const { name, length, width, ends, fanId } = customedProps as AirValveProps
    // Caps and valves laid by a fan offer no mouths. The methods that walk the mouths then find
    // nothing: `isAsWideAsDuct` is false and `exchangeRuns` leaves the ends alone.
    if (isCapName(name) || fanId) return { center, mouths: [] }
    // A negative sx mirrors the symbol along its length, and the half turn makes up for it. At
    // rotate 0 `right` points to +x, but with a negative sx to -x, so the first mouth then lies at
    // +x.
    const right = unitAt(toRadian(rotate + (sx < 0 ? 180 : 0)))
    // Each mouth lies half the length from the centre, 150 to either side for a length of 300. The
    // index ties a mouth to its entry in `ends`, so the order of both has to stay the same.
    const mouths = [negate(right), right].map((way, i) => ({
      ...{ way, width, point: along(center, way, length / 2) },
      partnerId: ends[i]?.airDuctId,
    }))
    return { center, mouths }
  }
  /**
   * The reverse of `jointOf`: angle, width and partners are taken from the two mouths. The
   * distance between the mouths is not used, so the length and sx stay as they were.
   */
  setJoint({ center: position, mouths }: Joint): void {
    const { attrs, props } = this
    const [left, right] = mouths
    // With fewer than two mouths there is no direction to take, so nothing is written.
    if (!right) return
    // Adds the same half turn as `jointOf`, so that reading the joint back gives the same sides.
    // Mouths at x -150 and 150 give 0 degrees, or 180 for a mirrored symbol, which `jointOf` turns
    // on to 360.
    const turned = toDegree(directionAngle(left.point, right.point)) + (attrs.sx < 0 ? 180 : 0)
    const width = this.widthBetween(mouths)
    // A side without a partner stays as an empty object, because dropping it would shift the other
    // duct to the wrong mouth.
    const ends = mouths.map(({ partnerId }) => (partnerId ? { airDuctId: partnerId } : {}))
    // The sign keeps a mirrored symbol mirrored: a new width of 500 turns an sy of -0.4 into -0.5.
    const sy = (Math.sign(attrs.sy) * width) / SYMBOL.width
    const customedProps = { ...props, width, ends }
    this.replaceAttrs({ ...attrs, position: { ...position }, rotate: turned % 360, sy, customedProps })
    this.updateAnos()
  }
  /** Between ducts of two widths it fills the wider one. A side without a duct only knows how wide it was. */
  protected widthBetween(mouths: Joint['mouths']): number {
    const ducts = mouths.map(({ partnerId }) => linked(this, partnerId)).filter(isDbAirDuct)
    // Ducts of 400 and 500 give 500. Without a linked duct the mouths' own widths count. The list
    // must not be empty, as `Math.max` of nothing is -Infinity; `setJoint` has returned before
    // that can happen.
    return Math.max(...(ducts.length ? ducts : mouths).map((one) => one.width))
  }
  fit(center: Point, arms: readonly Arm[]): Joint | undefined {
    return fitStraight(this.joint, center, arms)
  }
  /** Ducts at another height pass it by. */
  accepts(run: Run): boolean {
    const ducts = this.props.ends.map(({ airDuctId }) => linked(this, airDuctId))
    return isAtLevelOf(run, ducts)
  }
  /**
   * Swaps the two ends once the valve has been moved past its ducts, so that each duct is again
   * named at the mouth that faces it.
   */
  exchangeRuns(): void {
    const { center, mouths } = this.joint
    // Measures how far the middle of each duct lies in the direction of its mouth; a mouth without
    // a duct adds nothing. With the first mouth facing -x and its duct's middle at x -1000, a
    // centre at 0 gives 1000, while a centre at -1500 gives -500: the duct is now behind that
    // mouth.
    const sides = mouths.flatMap(({ way, partnerId }) => {
      const duct = linked(this, partnerId)
      return isDbAirDuct(duct) ? dot(sub(duct.middle(), center), way) : []
    })
    // Pushed beyond one of them alone it has left that one.
    if (sides.length && sides.every((side) => side < 0))
      this.updateCustomedProps((props) => void (props.ends = [...props.ends].reverse()))
  }
  /**
   * Position, rotation, width and the sy that follows from it are written in one step. Length and
   * sx stay, and sy keeps its sign.
   */
  layOn(position: Point, rotate: number, width: number): void {
    const { attrs } = this
    const sy = (Math.sign(attrs.sy) * width) / SYMBOL.width
    this.replaceAttrs({ ...attrs, position, rotate, sy, customedProps: { ...this.props, width } })
  }

  override getPassiveModels(source?: string): DbEntity[] {
    return passiveFlanges(this, source)
  }

  // ----- its values -----

  override panelValues(): Record<string, unknown> {
    return { ...super.panelValues(), model: this.props.model || shownName(this.props.name) }
  }
  /** Between two ducts it fills them. */
  get isAsWideAsDuct(): boolean {
    return this.joint.mouths.some(({ partnerId }) => isDbAirDuct(linked(this, partnerId)))
  }
  /**
   * Turns the last group of the base class into the equipment group, headed by two names that can
   * only be read; `getPropertyByKey` supplies their values. The width is locked while a duct is
   * linked, in keeping with the refusal in `editEntityByUIParams`.
   */
  override getProperty(options?: PropertyOptions): PropertyGroup[] {
    const groups = super.getProperty(options)
    const own = groups.at(-1)
    if (!own || this.fields !== airValveFields) return groups
    const told = { kind: 'string', disabled: true } as const
    const items = own.items.map((item) => (item.name === 'width' ? { ...item, disabled: this.isAsWideAsDuct } : item))
    return [
      ...groups.slice(0, -1),
      {
        groupIntlId: 'hvac.setting.equipment',
        items: [
          { name: 'symbolName', intlId: 'word.type', ...told },
          { name: 'folderName', intlId: 'hvac.airValve.folder', ...told },
          ...items,
        ],
      },
    ]
  }
  override getPropertyByKey(key: string): unknown {
    if (key === 'symbolName') return shownName(this.props.name) || $intl.formatMessage(`kind.${HvacType.AIR_VALVE}`)
    if (key === 'folderName') return shownName(HavcFolderNameEnum.AirValve)
    return super.getPropertyByKey(key)
  }

  /**
   * Length and width are held back from the base class because they also change the scale; the
   * other changes go through it first.
   */
  override editEntityByUIParams({ length, width: typed, ...changes }: Partial<AirValveValues>): void {
    super.editEntityByUIParams(changes)
    // Read only after the call above, so that the write below, which replaces all attributes,
    // keeps what that call has changed.
    const { attrs } = this
    // A width equal to the present one is not refused, so sending back an unchanged value gives no
    // warning. A refused width does not stop a length typed along with it.
    const isRefused = typed !== undefined && typed !== this.props.width && this.isAsWideAsDuct
    if (isRefused) tell('hvac.airValve.asWideAsDuct', {}, 'warning')
    const width = isRefused ? undefined : typed
    // An undefined or zero size adds nothing here, so the old one stays.
    const props: AirValveProps = { ...attrs.customedProps, ...(length && { length }), ...(width && { width }) }
    // A cap has one diameter, kept in `length`; the width is made to follow so that both agree.
    if (isCapName(props.name)) props.width = props.length
    const { sx, sy } = this.scaleFor(props)
    // `scaleFor` gives sizes without a direction, so the signs of the old scale are carried over,
    // or a mirrored valve would flip.
    const scale = { sx: Math.sign(attrs.sx) * sx, sy: Math.sign(attrs.sy) * sy }
    this.replaceAttrs({ ...attrs, ...scale, customedProps: props })
    this.updateAnos()
  }

  protected scaleFor(props: AirValveProps): { sx: number; sy: number } {
    return airValveScale(props)
  }
  /** The lines that are drawn beside its symbol. */
  protected linesBeside(layerId?: string): ObjectAttrs[] {
    const { props, attrs } = this
    // Unwanted walls are still worked out and merely hidden, so the number and order of lines do
    // not depend on this switch.
    const visibility = props.airDuctWithSideLine
    return sideLines(this._drawing, props, attrs, layerId, this.parentId).map((wall) => ({ ...wall, visibility }))
  }

  /** Its code and the walls of the duct go with it. */
  updateAnos(skipChangedKeys?: boolean): void {
    const { attrs, props } = this
    // Children that are annotations are the texts; whatever else there is counts as wall lines.
    const [texts, others] = [true, false].map((isText) =>
      this.childEntities().filter((child) => isDbAnnotation(child) === isText),
    )
    // All lines are worked out with the layer of the first one; without any there is nothing to
    // refresh.
    const lines = others.length ? this.linesBeside(others[0].attrs.layerId) : []
    const write = (child: DbEntity, changes: object) => {
      const next = { ...child.attrs, ...changes }
      // A child that would not change is left alone, which spares a needless write.
      if (!equal(next, child.attrs)) child.replaceAttrs(next, skipChangedKeys)
    }
    const code = codeText(this._drawing, props, attrs, this.parentId)
    for (const text of texts) if (text.attrs.name === 'code') write(text, code)
    // Lines and children are paired by index alone, so the walls must come in the same order as
    // when they were made. A line without a child is passed over; none is created here.
    for (const [i, { dataArray, visibility }] of lines.entries())
      if (others[i]) write(others[i], { dataArray, visibility })
    this.clearCaches()
  }
  protected override writePlacement(place: Partial<Placement>, tf: () => MatrixRecord, skipChangedKeys?: boolean) {
    // The base class has to write first, because `updateAnos` reads the new position and rotation
    // from the attributes.
    super.writePlacement(place, tf, skipChangedKeys)
    this.updateAnos(skipChangedKeys)
  }
}

/**
 * Holds for subclasses too, and is false for null and undefined.
 */
export const isDbAirValve = (object: unknown): object is DbAirValve => object instanceof DbAirValve
