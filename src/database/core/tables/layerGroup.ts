/*
 * Keeps a named list of layer identifiers and reports its own creation, change and removal.
 * Creation and change go to the drawing, but removal goes to the parent, which may be a project
 * instead.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'

export interface LayerGroupAttrs extends ObjectAttrs {
  name: string
  /** The layers of the group. */
  ids: string[]
}

interface LayerGroupOwner extends DbObject {
  hasLayerGroup(id: string | undefined): boolean
  isValid(): boolean
  destroyLayerGroup(group: DbLayerGroup): void
}

export class DbLayerGroup extends DbObject<LayerGroupAttrs> {
  static override readonly typeName = ObjectNameEnum.LayerGroup
  static override readonly drawingAttributeName = 'layerGroups'
  static override readonly refs = [{ path: 'ids[]' }]

  override get isList(): boolean {
    return true
  }

  override get parent(): LayerGroupOwner | DbDrawing {
    const project = this._drawing.project as LayerGroupOwner | undefined
    // The project is the parent only while it is valid and lists this group; otherwise the drawing
    // is.
    return project?.isValid() && project.hasLayerGroup(this.selId) ? project : this._drawing
  }

  override onCreate(attrs?: LayerGroupAttrs): void {
    this.reset(attrs)
    this._drawing.addLayerGroup(this)
  }
  override onUpdate(attrs?: LayerGroupAttrs): void {
    this.reset(attrs)
    this._drawing.updateLayerGroup(this)
  }
  override onDestroy(): void {
    // `parent` is worked out anew at each read, so the owner is taken before the teardown can
    // change the answer.
    const owner = this.parent
    super.onDestroy()
    owner.destroyLayerGroup(this)
  }
}
