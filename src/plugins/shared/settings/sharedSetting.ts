import { DbUDO, type UdoAttrs } from '#database/core/tables/udo.ts'

/**
 * Settings that each window makes for itself until somebody changes them. The first that is stored takes the place of
 * the others.
 */
export abstract class DbSharedSetting extends DbUDO {
  protected standsFor(_other: this): boolean {
    return true
  }
  protected takeOver(_other: this): void {}

  override onCreate(attrs?: UdoAttrs, noRender?: boolean): void {
    super.onCreate(attrs, noRender)
    for (const other of this._drawing.getUdosByType(this.typeName) as this[])
      if (other !== this && !other.id && !other.originAttrs && this.standsFor(other)) {
        this.takeOver(other)
        this._drawing.removeUDO(other)
      }
  }
}
