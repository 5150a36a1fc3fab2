/*
 * Puts a fan into a duct run: the fields by which it is edited, and the entity that works out its
 * mouths and lines. A joint passes through spread, which pushes each mouth outward past the soft
 * connection and any reducer, and setJoint then stores which duct of what width lies at each port.
 * Those stored ends decide in turn whether a reducer shows and how far out the mouth lies. The
 * soft connections are entities of their own: connectionAt says where one belongs, and the
 * follower added in onInitialized keeps them there.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { CustomAttrs } from '#database/entities/block/customBlockEntity.ts'
import { toRadian, unitAt } from '#geometry/base/angle.ts'
import type { Point } from '#geometry/base/types.ts'
import { along } from '#geometry/base/vec.ts'
import type { Arm, Joint } from '#plugins/shared/fittings/contacts.ts'
import { amount, heightField, symbolField, yesNo } from '#plugins/shared/objects/fields.ts'
import { HvacType, HavcFolderNameEnum, LayerCategory, type LayerCategoryName, SystemNameEnum } from '../../names.ts'
import { hvacOptions } from '../../settings/translated.ts'
import { type AirValveProps, airValveScale, DbAirValve } from '../valves/airValve.ts'
import { fanLines, reachOf, widthAt } from './content.ts'
import { fanModel, fanModels, usualFanModels } from './fanModels.ts'
import { connectionsOf, followFans } from './following.ts'

export interface FanProps extends AirValveProps {
  modelNum: string
  /** How long each of its two soft connections is, and their symbol. */
  SoftConnection: number
  airValveSymbolId: string
  /** How long a reducer is where the duct isn't as wide as the fan. */
  reducing: number
  /**
   * Indexed by port, 0 and 1. An empty entry means that no duct lies there, and the fan's own
   * width counts at that mouth.
   */
  ends: { airDuctId?: string; width?: number }[]
}
export type FanValues = FanProps & { symbolId: string }

/** The soft connection of the library that fans have without a choice. */
export const SOFT_CONNECTION = 's:1:01bdd6f258aa4d63ee862b91585757cd'

const size = { min: 1, max: 100_000, unit: 'mm' }

export const fanFields: readonly ParamField<FanValues>[] = [
  symbolField('hvac', HavcFolderNameEnum.Fan),
  {
    ...{ field: 'modelNum', message: 'hvac.fan.model', kind: 'fanModel', default: usualFanModels[0].modelNum },
    // Its user may have changed the list meanwhile.
    get options() {
      // Runs at each access. Spreading this field into another object would read the getter once
      // and freeze the list.
      return fanModels().map(({ modelNum: value }) => ({ value }))
    },
  },
  {
    ...{ field: 'system', message: 'word.system', kind: 'select', default: SystemNameEnum.Pressurization },
    options: hvacOptions(SystemNameEnum),
  },
  amount('length', 'word.length', { ...size, default: 400 }),
  amount('width', 'word.width', { ...size, default: 400 }),
  amount('height', 'word.height', { ...size, min: 0, default: 100 }),
  { ...heightField, message: 'word.elevation', default: 2.6 },
  amount('SoftConnection', 'hvac.fan.softConnection', { ...size, default: 200 }),
  amount('reducing', 'hvac.fan.reducing', { ...size, default: 300 }),
  yesNo('airDuctWithSideLine', 'hvac.airValve.withSides'),
  {
    ...{ field: 'airValveSymbolId', message: 'hvac.fan.softSymbol', kind: 'symbol', default: SOFT_CONNECTION },
    library: { major: 'hvac', folder: HavcFolderNameEnum.AirValve, name: 'fanSoftConnection' },
  },
]

/** Symbols of fans are drawn a metre long and wide. */
export const fanScale = ({ length, width }: Pick<FanProps, 'length' | 'width'>) => ({
  ...{ sx: length / 1000, sy: width / 1000, sz: 1 },
})

/** A fan in a duct, with a soft connection on each side and reducers where the duct isn't as wide. */
export class DbFan extends DbAirValve {
  static override readonly typeName: string = HvacType.FAN
  /**
   * Both ends start empty, so a new fan counts as 400 wide at either mouth and shows no reducers.
   */
  static override readonly defaultProps: object = {
    ...{ system: SystemNameEnum.Pressurization, name: '', length: 400, width: 400, height: 100, elevation: 2.6 },
    ...{ modelNum: '', SoftConnection: 200, airValveSymbolId: '', reducing: 300, airDuctWithSideLine: false },
    ...{ code: '', isCode: false, ends: [{}, {}] },
  }
  override readonly fields: readonly ParamField<any>[] = fanFields

  override onInitialized(): void {
    super.onInitialized()
    this._drawing.followers.add(followFans, 'hosted')
  }
  override get panelKey(): string {
    return 'fanPanel'
  }
  protected override get sizeFields(): readonly string[] {
    // Both lengths are part of the reach of a mouth, so changing either one moves the mouths as a
    // change of length does.
    return [...super.sizeFields, 'SoftConnection', 'reducing']
  }
  /** In a wider one it has reducers. */
  override get isAsWideAsDuct(): boolean {
    return false
  }
  override get layerCategory(): LayerCategoryName {
    return LayerCategory.device
  }
  override get props(): FanProps {
    return this.customedProps as FanProps
  }

  // ----- its place -----

  protected override jointOf(attrs: CustomAttrs<any>): Joint {
    // Reads the record passed in, not this.props, so the joint fits those attributes even where
    // they differ from the current ones. The widths are set before spread runs, as it takes the
    // reach from them.
    const { center, mouths } = super.jointOf(attrs)
    return this.spread(
      center,
      mouths.map((mouth, port) => ({ ...mouth, width: widthAt(attrs.customedProps, port) })),
      attrs.customedProps,
    )
  }
  /** The mouths lie behind soft connections and reducers. */
  private spread(center: Point, mouths: Joint['mouths'], props = this.props): Joint {
    // With length 400, soft connections of 200 and reducers of 300, a mouth at a duct as wide as
    // the fan lies 400 / 2 + 200 = 400 from the centre; at a duct of another width it lies 700
    // away.
    return {
      center,
      mouths: mouths.map((one) => ({ ...one, point: along(center, one.way, reachOf(props, one.width)) })),
    }
  }
  /** It has a width of its own. */
  protected override widthBetween(): number {
    return this.props.width
  }
  override setJoint({ center, mouths }: Joint): void {
    super.setJoint({ center, mouths })
    // The order of the mouths must stay, as the index is the port. A mouth without a partner
    // stores an empty entry, which also drops the width of a duct that lay there before.
    this.setEnds(mouths.map(({ partnerId: airDuctId, width: its }) => (airDuctId ? { airDuctId, width: its } : {})))
  }
  setEnds(ends: FanProps['ends']): void {
    // The reducers depend on the ends, so these are stored before updateAnos is called.
    this.updateCustomedProps((props) => void (props.ends = ends))
    this.updateAnos()
  }
  override fit(center: Point, arms: readonly Arm[]): Joint | undefined {
    const joint = super.fit(center, arms)
    // No joint passes through as undefined. Otherwise the reach follows the widths in this new
    // joint, not the ends stored so far.
    return joint && this.spread(joint.center, joint.mouths)
  }

  /** What its soft connection at a mouth is like. */
  connectionAt(port: number, { position, rotate, sx, customedProps } = this.attrs) {
    const { length, width, SoftConnection, system, elevation, airValveSymbolId } = customedProps as FanProps
    // Port 0 lies against the rotation and port 1 along it; a negative sx swaps them. This must
    // agree with the side that fanLines picks for each port, or connections and reducers would
    // part.
    const way = unitAt(toRadian(rotate + ((port === 0) === sx < 0 ? 0 : 180)))
    const props = { system, elevation, length: SoftConnection, width }
    // The position is the middle of the connection: for a length of 400 and a connection of 200 it
    // is 300 from the fan's centre, so the piece reaches from 200 to 400.
    return {
      ...{ position: along(position, way, (length + SoftConnection) / 2), rotate, symbolId: airValveSymbolId },
      ...airValveScale({ ...props, name: '' }),
      customedProps: { ...props, fanPort: port },
    }
  }
  override getPassiveModels(source?: string): DbEntity[] {
    // The connections are passive along with the fan, except while moveVertexCmd asks.
    return [...super.getPassiveModels(source), ...(source === 'moveVertexCmd' ? [] : connectionsOf(this))]
  }

  /** A model brings its size. */
  override editEntityByUIParams(changes: Partial<FanValues>): void {
    const { length, width } = fanModel(changes.modelNum) ?? {}
    // What was typed comes last and wins over the model: №4 together with a width of 600 gives 500
    // by 600, not 500 by 550. An unknown model adds no size.
    super.editEntityByUIParams({ ...(length && { length, width }), ...changes })
  }

  // ----- what it shows -----

  protected override scaleFor(props: AirValveProps) {
    return fanScale(props)
  }
  protected override linesBeside(layerId?: string): ObjectAttrs[] {
    return fanLines(this._drawing, this.props, this.attrs, this.attrs.sx < 0, layerId, this.parentId)
  }
}

export const isDbFan = (object: unknown): object is DbFan => object instanceof DbFan
