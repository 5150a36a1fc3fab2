/*
 * Draws a hydrant cabinet by stretching a symbol of one unit to the size of the box. Width and
 * depth are therefore not stored as properties: they are read from the scale factors for the panel
 * and written back to them after an edit. The signs of those factors are kept apart from the size,
 * so that resizing does not turn a mirrored cabinet round.
 */
import type { ParamField } from '#common/program/paramFields.ts'
import type { GripPoint } from '#database/core/objects/entity.ts'
import type { RefPath } from '#database/core/references/refs.ts'
import { lineRefs } from '#plugins/shared/lines/device.ts'
import { WaterType } from '../../names.ts'
import { amount, heightField, rotateField, symbolField, yesNo } from '../../../shared/objects/fields.ts'
import { DbSymbolDevice } from '../../../shared/objects/symbolDevice.ts'

export interface HydrantProps {
  type: string
  /** Metres. */
  elevation: number
  backwards: boolean
  upsideDown: boolean
  connectPipeIds: string[]
}

/**
 * Millimetres in plan, so `height` is the depth of the cabinet from back to front and has nothing
 * to do with `elevation`.
 */
interface Box {
  width: number
  height: number
}

const size = { min: 50, max: 10_000, unit: 'mm' }
const fields: readonly ParamField<HydrantProps & Box & { rotate: number; symbolId: string }>[] = [
  amount('width', 'wsd.hydrant.width', { ...size, default: 700 }),
  amount('height', 'wsd.hydrant.depth', { ...size, default: 240 }),
  heightField,
  rotateField,
  yesNo('backwards', 'wsd.pipe.brokenPipeSymbol.flipLR'),
  yesNo('upsideDown', 'wsd.pipe.brokenPipeSymbol.flipUD'),
  symbolField('wsd', '平面消火栓'),
]
export { fields as hydrantRows }

/** The cabinet of a fire hydrant. Its symbol is one unit wide and deep, with its back on the x axis. */
export class DbFireHydrant extends DbSymbolDevice {
  static override readonly typeName: string = WaterType.FIRE_HYDRANT
  /**
   * The brackets mark a list of ids. The name has to agree with the path in `refs` and with the
   * property in `defaultProps`.
   */
  static override readonly lineField = 'connectPipeIds[]'
  static override readonly refs: readonly RefPath[] = lineRefs('connectPipeIds[]')
  static override readonly defaultProps: object = {
    ...{ type: '', elevation: 0, backwards: false, upsideDown: false, connectPipeIds: [] },
  }
  readonly fields = fields
  /**
   * The order counts: left and right first, then up and down.
   */
  protected override get flipFields(): readonly [string, string] {
    return ['backwards', 'upsideDown']
  }

  /** The middle of its back and of its front. */
  override getRelativeGripPoints(): GripPoint[] {
    return [
      { x: 0, y: 0 },
      { x: 0, y: 1 },
    ]
  }

  /**
   * A mirrored cabinet with sx -700 is shown as 700 wide.
   */
  override panelValues(): Record<string, unknown> {
    const { sx, sy } = this.attrs
    return { ...super.panelValues(), width: Math.abs(sx), height: Math.abs(sy) }
  }
  /**
   * Width and depth are taken out first, so the base class does not receive them as properties.
   */
  override editEntityByUIParams({ width, height, ...changes }: Partial<HydrantProps & Box>): void {
    super.editEntityByUIParams(changes)
    const { sx, sy } = this.attrs
    // With sx -700 a width of 900 gives -900. A missing width or a zero changes nothing, which
    // keeps the scale from collapsing. The next line spreads the attributes anew and so keeps the
    // sx set here.
    if (width) this.replaceAttrs({ ...this.attrs, sx: Math.sign(sx) * width })
    if (height) this.replaceAttrs({ ...this.attrs, sy: Math.sign(sy) * height })
  }
}

export const isDbFireHydrant = (object: unknown): object is DbFireHydrant => object instanceof DbFireHydrant
