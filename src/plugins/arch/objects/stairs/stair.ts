import type { LayerAttrs } from '#database/core/tables/layer.ts'
import { DbCustomBlockEntity } from '#database/entities/block/customBlockEntity.ts'
import { getLayerAttrsByType, LayerTranslateKeyEnum } from '../../shared/layers.ts'
import { isRefusal, type Refusal } from './refusal.ts'

/** What all stairs have in common: their layer, and parameters that the palette reads and writes by name. */
export abstract class DbPlanStair<P extends object> extends DbCustomBlockEntity<P> {
  /** Lengths without which there is no stair. */
  static readonly sizes: readonly string[] = []

  override getDefaultLayer(): LayerAttrs {
    return getLayerAttrsByType(LayerTranslateKeyEnum.STAIR, this._drawing)
  }

  /** The parameters after one of them was changed, or why they can't be changed so. */
  protected changed(key: string, value: unknown): P | Refusal {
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
  /** Nothing when the value can't be one. */
  private after(key: string, value: unknown): P | Refusal | undefined {
    const isNumber = typeof this.customedProps[key as keyof P] === 'number'
    const given = isNumber ? Number(value) : value
    const { sizes } = this.constructor as typeof DbPlanStair
    if (isNumber && !(Number.isFinite(given) && (given as number) >= 0)) return undefined
    return sizes.includes(key) && !given ? undefined : this.changed(key, given)
  }
  whyNot(key: string, value: unknown): Refusal | undefined {
    const next = Object.hasOwn(this.customedProps, key) ? this.after(key, value) : undefined
    return next && isRefusal(next) ? next : undefined
  }
  override setProperty(key: string, value: unknown): void {
    if (!Object.hasOwn(this.customedProps, key)) {
      if (key !== 'rotate' || Number.isFinite(Number(value))) super.setProperty(key, value)
      return
    }
    const next = this.after(key, value)
    if (next && !isRefusal(next)) this.writeProps(next)
  }
}
