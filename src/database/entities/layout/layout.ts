import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { LayoutLike } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { DbLayer } from '#database/core/tables/layer.ts'
import type { ObjectAttrs } from '#database/core/objects/record.ts'
import type { DbViewport } from '../viewport/viewport.ts'
import { DbLayoutBase } from './layoutBase.ts'

export interface LayoutAttrs extends ObjectAttrs {
  name: string
  /** The title block on which the sheet is laid out. */
  template?: string
  nestedEntities?: ObjectAttrs[]
  viewports?: (ObjectAttrs | string)[]
  sortEntTable?: ObjectAttrs
}

const isViewport = (entity: DbEntity): entity is DbViewport => entity.typeName === ObjectNameEnum.Viewport

/** A sheet of paper with entities of its own and windows onto the model. */
export class DbLayout extends DbLayoutBase<LayoutAttrs> implements LayoutLike {
  static override readonly typeName: string = ObjectNameEnum.Layout
  static override readonly drawingAttributeName: string = 'layouts'

  /** Through which the user works in the model. */
  declare private _active?: DbViewport
  declare private _hidden?: DbViewport

  get viewports(): DbViewport[] {
    return this.entities().filter((entity): entity is DbViewport => isViewport(entity) && !entity.isDestroyed())
  }

  get activeViewport(): DbViewport | undefined {
    return this._active
  }
  set activeViewport(viewport: DbViewport | null | undefined) {
    this._active = viewport ?? undefined
  }

  /** Leaves the viewport for the time that the sheet isn't shown. */
  hideViewport(): void {
    this._hidden = this._active
    this._active = undefined
  }
  getHiddenViewport(): DbViewport | undefined {
    return this._hidden
  }
  reActiveViewport(): void {
    if (this._hidden && !this._hidden.isDestroyed()) this._active = this._hidden
    this._hidden = undefined
  }

  /** The viewport that stands for the paper itself. */
  createViewport(): DbViewport {
    const viewport = this._drawing.createTempEntity<DbViewport>(ObjectNameEnum.Viewport, { parent_id: this.selId })
    viewport.setDefaultAttrs()
    viewport.setNameActive()
    return viewport
  }

  entityIsFrozen(layer?: DbLayer): boolean {
    if (!layer) return false
    return layer.frozen || this.viewports.some((v) => v.isNameActive() && v.frozenLayerIdSet.has(layer.selId))
  }
}

export const isDbLayout = (object: unknown): object is DbLayout => object instanceof DbLayout
