import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../shared/layers.ts'

/** What all stairs have in common: their layer, and parameters that the palette reads and writes by name. */
export abstract class DbPlanStair<P extends object> extends DbCustomBlockEntity<P> {
  /** Lengths without which there is no stair. */
  static readonly sizes: readonly string[] = []

  override getDefaultLayer(): LayerAttrs {
    return getLayerAttrsByType(LayerTranslateKeyEnum.STAIR, this._drawing)
  }

  /** The parameters after one of them was changed; nothing when they would make no stair. */
  protected changed(key: string, value: unknown): P | undefined {
    return { ...this.customedProps, [key]: value }
  }
  protected writeProps(customedProps: P): void {
    this.replaceAttrs({ ...this.attrs, customedProps })
  }

  override getPropertyByKey(key: string): unknown {
    return Object.hasOwn(this.customedProps, key) && key !== 'rotate'
      ? this.customedProps[key as keyof P]
      : super.getPropertyByKey(key)
  }
  override setProperty(key: string, value: unknown): void {
    const { customedProps } = this
    if (!Object.hasOwn(customedProps, key)) {
      if (key !== 'rotate' || Number.isFinite(Number(value))) super.setProperty(key, value)
      return
    }
    const isNumber = typeof customedProps[key as keyof P] === 'number'
    const given = isNumber ? Number(value) : value
    const { sizes } = this.constructor as typeof DbPlanStair
    if (isNumber && !(Number.isFinite(given) && (given as number) >= 0)) return
    if (sizes.includes(key) && !given) return
    const next = this.changed(key, given)
    if (next) this.writeProps(next)
  }
}
