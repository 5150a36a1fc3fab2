import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { type PropertyGroup, YES_OR_NO_OPTIONS } from '#database/core/objects/properties.ts'
import type { DrawStyle, EntityRenderer, RenderGeometry, RenderOptions } from '#database/core/objects/renderer.ts'
import { sizeItem } from '#database/entities/base/propertyRows.ts'
import { DbDevice, type DeviceAttrs, type DeviceProps } from '#database/entities/device/device.ts'
import { ElecObjectNameEnum } from '../../names.ts'

export const DetectorKind = { smoke: 0, heat: 1 } as const
export type DetectorKind = (typeof DetectorKind)[keyof typeof DetectorKind]

/** How far a detector reaches in metres, and what it guards then in square metres. To be checked by whoever plans. */
export const guarded: Readonly<Record<DetectorKind, readonly (readonly [radius: number, area: number])[]>> = {
  [DetectorKind.smoke]: [[5.8, 60], [6.7, 80], [8, 100], [9.9, 120]], // biome-ignore format: a table
  [DetectorKind.heat]: [[3.6, 20], [4.4, 30], [6.3, 40]], // biome-ignore format: a table
}
export const usualRadius = (kind: DetectorKind): number => guarded[kind][0][0]

/** What a picture of the library says. Detectors with both senses are laid out by their smoke detector. */
export function kindShownBy(drawing: DbDrawing, symbolId: string | undefined): DetectorKind | undefined {
  const name: string = drawing.getSymbol(symbolId)?.attrs.description ?? ''
  if (/感[烟煙]|smoke|дым/i.test(name)) return DetectorKind.smoke
  return /感[温溫]|heat|тепл/i.test(name) ? DetectorKind.heat : undefined
}

export interface SensationProps extends DeviceProps {
  /** How far it reaches, in metres. */
  sensationR: number
  type: DetectorKind
  /** Whether its range is drawn. */
  preview: boolean
}

const METRE = 1000
const usual = { sensationR: usualRadius(DetectorKind.smoke), type: DetectorKind.smoke, preview: false }

/** A smoke or heat detector: a device that knows how far it reaches. */
export class DbSensation extends DbDevice {
  static override readonly typeName: string = ElecObjectNameEnum.SENSATION

  override beforeSetAttrs(record: DeviceAttrs): DeviceAttrs {
    const filled = super.beforeSetAttrs({ ...record, customType: ElecObjectNameEnum.SENSATION })
    filled.customedProps = { ...usual, ...filled.customedProps }
    return filled
  }

  get props(): SensationProps {
    return this.attrs.customedProps as unknown as SensationProps
  }
  private write(changes: Partial<SensationProps>): void {
    this.replaceAttrs({ ...this.attrs, customedProps: { ...this.attrs.customedProps, ...changes } })
  }

  /** Its picture says it; where that tells nothing, somebody has chosen it. */
  get kind(): DetectorKind {
    return kindShownBy(this._drawing, this.attrs.symbolId) ?? this.props.type
  }
  /** With a picture of another kind it reaches as far as those usually do. */
  followPicture(former: DetectorKind): void {
    const { kind } = this
    if (kind !== former) this.write({ type: kind, sensationR: usualRadius(kind) })
  }

  /** The circle that it guards. */
  get range(): DbEntity | undefined {
    const { sensationR, preview } = this.props
    if (!preview || !(sensationR > 0)) return undefined
    const { x: cx, y: cy } = this.attrs.position
    const look = { color: 'ByLayer', lineType: 'ByLayer', layerId: this.attrs.layerId }
    return this._drawing.createTempEntity(ObjectNameEnum.Circle, { cx, cy, radius: sensationR * METRE, ...look })
  }
  override draw(renderer: EntityRenderer, options: RenderOptions, style?: DrawStyle): RenderGeometry {
    const drawn = super.draw(renderer, options, style)
    const { range } = this
    return range ? renderer.drawSubGeometries([drawn, range.draw(renderer, options, style)]) : drawn
  }

  override getProperty(): PropertyGroup[] {
    const kinds = Object.values(DetectorKind).map((value) => ({
      value,
      labelIntlId: `archElectrical.warmSmokeSensation.kind.${value}`,
    }))
    return [
      ...super.getProperty(),
      {
        groupIntlId: 'noun.property.data',
        items: [
          {
            ...{ name: 'type', intlId: 'archElectrical.warmSmokeSensation.modelType', kind: 'select', options: kinds },
            disabled: kindShownBy(this._drawing, this.attrs.symbolId) !== undefined,
          },
          sizeItem('sensationR', 'archElectrical.warmSmokeSensation.sensationR'),
          {
            ...{ name: 'preview', intlId: 'archElectrical.warmSmokeSensation.preview', kind: 'select' },
            options: YES_OR_NO_OPTIONS,
          },
        ],
      },
    ]
  }
  override getPropertyByKey(key: string): unknown {
    if (key === 'sensationR') return this.props.sensationR * METRE
    if (key === 'type') return this.kind
    if (key === 'preview') return this.props.preview
    return super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    if (key === 'sensationR') {
      if (Number(value) > 0) this.write({ sensationR: Number(value) / METRE })
    } else if (key === 'type' || key === 'preview') this.write({ [key]: value })
    else super.setProperty(key, value)
  }
}

export const isDbSensation = (object: unknown): object is DbSensation => object instanceof DbSensation
