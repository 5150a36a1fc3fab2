import type { DbEntity, EntityAttrs, VertexEditorEntry } from '#database/core/objects/entity.ts'
import { DEFAULT_COLOR } from '#common/colors/color.ts'
import type { Point } from '#geometry/base/types.ts'
import { BaseJig } from '../../framework/stages/baseJig.ts'

/** What entities with vertices offer at their grips. */
export type WithVertices = DbEntity & {
  handleAddGripPoint?(index: number, newPos: Point, originEntity: DbEntity): void
  handleDelGripPoint?(index: number): void
  /** Answers 0 when nothing has to be pointed at for the change. */
  handleCustomGripPoint?(index: number, originEntity: DbEntity, mousePos?: Point, type?: unknown): number
}

export interface VertexEditorData {
  updateEntity: DbEntity
  /** The record that the entity gets. */
  record: EntityAttrs
}

/** Adds or deletes the vertex at a grip, or changes the segment there in the entity's own way. */
export class VertexEditorJig extends BaseJig<VertexEditorData> {
  private get entity(): WithVertices {
    return this.attrs.entity
  }

  override onPrepare(): void {
    this.maxStage = 1
    const { type, gripPoint } = this.attrs as { type: VertexEditorEntry['type']; gripPoint: Point; cmd: any }
    const isDone = this.edit(gripPoint)
    if (type === 'DEL' || isDone) this.end(this.data)
  }

  /** True when the pointer has no say in it. */
  private edit(pos: Point): boolean {
    const { entity } = this
    const { type, index } = this.attrs
    const copy: WithVertices = entity.clone()
    let isDone = false
    if (type === 'ADD') copy.handleAddGripPoint?.(index, pos, entity)
    else if (type === 'DEL') copy.handleDelGripPoint?.(index)
    else isDone = copy.handleCustomGripPoint?.(index, entity, pos, type) === 0
    this.data = { updateEntity: entity, record: copy.attrs }
    return isDone
  }

  override onStartStage(): void {
    this.setCursor('cross')
    this.setMessage(this.text('cmd.moveVertex.specify'))
  }

  override onUpdate(): void {
    const point = this.acquirePoint(this.attrs.gripPoint)?.point
    if (!point) return
    this.edit(point)
    const { typeName } = this.entity
    this.setPreviewEntity('result', { ...this.data?.record, typeName, color: DEFAULT_COLOR.previewColor })
  }
}
