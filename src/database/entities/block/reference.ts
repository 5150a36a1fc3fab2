/*
 * Makes an inserted block out of the base reference: it can be previewed, changed by its grips and
 * switched between the states of a dynamic block. Symbols take their grips from the box of their
 * definition, carried into the drawing by the reference's matrix, and moving a grip turns or
 * scales the reference. Chosen states are kept in `customedProps` under `CHOSEN_STATES`; a switch
 * builds an anonymous definition from them and points the reference to it. The class for frames
 * adds how one is recognized as the drawing's template.
 */
import { guid, isCid } from '#common/ids.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbEntity, GripPoint } from '#database/core/objects/entity.ts'
import type { DbObject } from '#database/core/objects/object.ts'
import { toDegree } from '#geometry/base/angle.ts'
import { bboxToPoints, centerPos } from '#geometry/base/bboxMath.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance, transform } from '#geometry/base/vec.ts'
import { DbBaseBlockReference, type ReferenceAttrs } from './baseReference.ts'
import type { DbBaseExtract } from './definition.ts'
import { CHOSEN_STATES, dynamicBlockOf, entitiesOfStates, visibilitiesOf } from './dynamic.ts'
import { cachedPreview, drawPreview } from './previewImage.ts'

export interface BlockReferenceAttrs extends ReferenceAttrs {
  internalExtractId?: string
}

/** A grip that starts a command when it is clicked. */
export interface CommandGrip extends GripPoint {
  action: string
  correlationModelId: string
  point: Point
  options: Record<string, unknown>
}

/** An inserted block or library symbol. */
export class DbBlockReference extends DbBaseBlockReference<BlockReferenceAttrs> {
  static override readonly typeName: string = ObjectNameEnum.BlockReference
  static override readonly drawingAttributeName: string = 'blockReferences'

  /**
   * `declare` creates no field, so a value set while the base class is constructed isn't
   * overwritten with undefined.
   */
  declare previewImg?: string

  override get standsByRecord(): boolean {
    return true
  }

  /**
   * `internalExtractId` moves from the record to the object before the base class sees the record,
   * so it doesn't stay among the attributes. A record without it leaves the object's value alone.
   * The given record itself is changed.
   */
  override beforeSetAttrs(record: BlockReferenceAttrs): BlockReferenceAttrs {
    const { internalExtractId } = record
    if (internalExtractId) this.internalExtractId = internalExtractId
    delete record.internalExtractId
    const filled = super.beforeSetAttrs(record)
    if (!Object.keys(filled.customedProps ?? {}).length) delete filled.customedProps
    return filled
  }

  /**
   * The kept picture doesn't depend on size or colour: once drawn at 120 by 30, it is also
   * returned for 100 by 100 until `isUpdate` asks for a new one. An empty picture counts as none
   * and is drawn again.
   */
  toPreview(width = 120, height = 30, isUpdate = false, color?: string): string {
    return cachedPreview(this, isUpdate, () => {
      const copy = this._drawing.createPreviewEntityIncludeChild(this) as DbBlockReference
      if (color) copy.replaceAttrs({ ...copy.attrs, color }, true)
      // Comes after the colour is replaced, so that the copy shows the definition held here
      // whatever that change did.
      copy._extract = this._extract
      return drawPreview(this._drawing, [copy], { width, height })
    })
  }

  // ----- symbols have grips of their own -----

  private get hasSymbolGrips(): boolean {
    // A symbol that is also dynamic, or whose definition isn't at hand, has the grips of the base
    // class.
    return Boolean(this.attrs.symbolId && !this.attrs.dynExtractId && this.definition)
  }

  override getGripPoints(): GripPoint[] {
    const { definition } = this
    if (!this.hasSymbolGrips || !definition) return super.getGripPoints()
    const box = definition.bbox()
    const matrix = this.getTransformMatrix()
    // `moveGripPointsAt` counts on this order: the centre is 0, and corners whose numbers differ
    // by two are opposite.
    return [centerPos(box), ...bboxToPoints(box)].map((p) => transform(p, matrix))
  }

  /** The centre turns the symbol to the pointer; a corner scales it, and the opposite one stays. */
  override moveGripPointsAt(index: number, newPos: Point, kind?: unknown, originEntity: DbEntity = this): void {
    if (!this.hasSymbolGrips) {
      super.moveGripPointsAt(index, newPos, kind, originEntity)
      return
    }
    const origin = originEntity as DbBlockReference
    const grips = origin.getGripPoints()
    // Grips and placement are read from the origin and put back before the turn or the scaling, so
    // repeated calls during one drag don't add up as long as the origin stays unchanged.
    const { position, sx, sy, rotate } = origin.attrs
    if (index === 0) {
      const [center] = grips
      // Too near the centre the direction would jump about. With a diagonal of 50, a pointer
      // closer than 5 does nothing.
      if (distance(center, newPos) < distance(grips[1], grips[3]) / 10) return
      this.replaceAttrs({ ...this.attrs, position, sx, sy, rotate })
      const direction = toDegree(Math.atan2(newPos.y - center.y, newPos.x - center.x))
      // Only the missing part is turned: at a rotation of 30 with the pointer at 90 degrees, that
      // is 60, passed on in radians.
      this.rotate(((direction - rotate) * Math.PI) / 180, center)
      return
    }
    // Corner 1 is held by 3 and 2 by 4, and the other way round.
    const fixed = grips[index < 3 ? index + 2 : index - 2]
    const size = grips[index] && fixed ? distance(grips[index], fixed) : 0
    // With a diagonal of 20 and the pointer 30 from the fixed corner, the factor is 1.5. A box
    // without size, or a pointer on the fixed corner, gives 0 and changes nothing.
    const factor = size ? distance(newPos, fixed) / size : 0
    if (!factor) return
    this.replaceAttrs({ ...this.attrs, position, sx, sy, rotate })
    this.scale(fixed, factor)
  }

  // ----- states of dynamic blocks -----

  private get states(): Record<string, string> {
    return this.attrs.customedProps?.[CHOSEN_STATES] ?? {}
  }

  override getCommandGripPoints(): CommandGrip[] {
    const { dynExtractId } = this.attrs
    const matrix = this.getTransformMatrix()
    // The grip is given in the block's coordinates and has to be carried into the drawing. `value`
    // is undefined for a name without a chosen state.
    return visibilitiesOf(dynamicBlockOf(this._drawing, dynExtractId)).map(({ name, visibilities, grip }) => {
      const point = transform(grip, matrix)
      return {
        ...point,
        type: 'vertexTriangle',
        icon: 'toggleComponent',
        action: 'switchVisibility',
        correlationModelId: this.selId,
        point,
        options: { name, value: this.states[name], list: Object.keys(visibilities) },
      }
    })
  }

  static getAnonymousBlockEntities(
    dynamicBlock: DbBaseExtract | undefined,
    block: DbBaseExtract,
    values: Record<string, string>,
  ): DbEntity[] {
    return entitiesOfStates(dynamicBlock, block, values)
  }

  /** Shows another state. Other references may share the present block, so this one gets a new one. */
  swampVisibility(name: string, value: string): void {
    const { customedProps, dynExtractId } = this.attrs
    // States under other names stay: choosing '3' for b in { a: '1', b: '2' } gives { a: '1', b:
    // '3' }. New objects are built, so the present attributes aren't altered in place.
    const props = customedProps?.[CHOSEN_STATES]
      ? { ...customedProps, [CHOSEN_STATES]: { ...this.states, [name]: value } }
      : customedProps
    const block = this._drawing.createTempExtract<DbBaseExtract>({ name: guid(), anonymous: true })
    const states = (props?.[CHOSEN_STATES] as Record<string, string> | undefined) ?? { [name]: value }
    block.setEntities(entitiesOfStates(dynamicBlockOf(this._drawing, dynExtractId), block, states))
    // The held definition and `extractId` change together, so that the object and its record speak
    // of the same block.
    this._extract = block
    this.replaceAttrs({ ...this.attrs, ...(props && { customedProps: props }), extractId: block.selId })
  }

  override updateAssociateCidToId(createItems: ReadonlyMap<string, DbObject>): void {
    super.updateAssociateCidToId(createItems)
    const { dynExtractId } = this.attrs
    // Only a cid is looked up. If the map has no object for it, or that object has no id, the
    // record stays as it is.
    const id = isCid(dynExtractId) ? createItems.get(dynExtractId)?.id : undefined
    if (id) this.replaceAttrs({ ...this.attrs, dynExtractId: id }, true)
  }
}

/** The title block of a sheet. */
export class DbFrame extends DbBlockReference {
  static override readonly typeName: string = ObjectNameEnum.Frame

  get symbol(): DbObject | undefined {
    return this._drawing.getSymbol(this.attrs.symbolId)
  }

  /** Whether the drawing itself is laid out on this one. */
  get isDrawingTemplate(): boolean {
    const { template } = this._drawing.attrs
    // The template may be named by the frame, its symbol or its definition. Without the first
    // test, a missing template would match a missing `symbolId`.
    return Boolean(template) && [this.id, this.attrs.symbolId, this.attrs.extractId].includes(template)
  }
}

/**
 * Frames pass too, as their class extends this one.
 */
export const isDbBlockReference = (object: unknown): object is DbBlockReference => object instanceof DbBlockReference
/** Referenced drawings are inserted like blocks. */
export const isDbBlockReferenceOrExternalReference = isDbBlockReference
export const isDbFrame = (object: unknown): object is DbFrame => object instanceof DbFrame
