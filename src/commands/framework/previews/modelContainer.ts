import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '#database/core/drawing/drawing.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import type { CmdTypeEnum } from '#database/core/objects/enums.ts'
import type { DbExtract } from '#database/entities/block/definition.ts'
import type { DbBlockReference } from '#database/entities/block/reference.ts'
import { Matrix } from '#geometry/base/matrix.ts'
import type { MatrixRecord, Point } from '#geometry/base/types.ts'
import { applyMotions, type Motion, motionMatrix } from './motion.ts'
import { putBack } from './putBack.ts'
import { thinned } from './thinned.ts'

type WithOwnWay = DbEntity & { isSpecialCmd?(kind: CmdTypeEnum): boolean }

/** Those that do a command in their own way come first, the others second. */
export function splitSpecials(entities: readonly DbEntity[], kind: CmdTypeEnum): [DbEntity[], DbEntity[]] {
  const specials: DbEntity[] = []
  const normals: DbEntity[] = []
  for (const entity of entities as readonly WithOwnWay[])
    (entity.isSpecialCmd?.(kind) ? specials : normals).push(entity)
  return [specials, normals]
}

interface PreviewView {
  readonly drawing: DbDrawing
  getTransformInActiveViewport(): MatrixRecord
  onUpdateEntity(entities: DbEntity[]): void
  onDestroyEntity(entities: DbEntity[]): void
  showTransformed(entities: DbEntity[], matrix: MatrixRecord | null): void
}

const UNMOVED = { position: { x: 0, y: 0 }, sx: 1, sy: 1, rotate: 0 }

/** Shows entities that the drawing doesn't hold as a block, which is drawn once and then only placed. */
function asBlock(drawing: DbDrawing, entities: readonly DbEntity[]): DbBlockReference {
  const block = drawing.createTempExtract<DbExtract>({ name: '', anonymous: true })
  block.setEntities(entities.map(previewOf))
  const reference = drawing.createPreviewEntity<DbBlockReference>(ObjectNameEnum.BlockReference, UNMOVED)
  reference.setExtract(block)
  return reference
}

/**
 * Shows entities where a command would put them. What is drawn already is shown again under a matrix, so a move of the
 * pointer costs the same for one entity and for thousands. Only those with a way of their own are drawn anew.
 */
export class ModelContainer {
  private stored: DbEntity[] = []
  private unstored: DbEntity[] = []
  private block?: DbBlockReference
  private copies: { origin: DbEntity; copy: DbEntity }[] = []
  private motions: readonly Motion[] = []
  private kind: CmdTypeEnum = 'MOVE'

  constructor(private readonly view: PreviewView) {}

  get isEmpty(): boolean {
    return !this.stored.length && !this.unstored.length && !this.copies.length
  }

  setChildren(entities: readonly DbEntity[], kind: CmdTypeEnum = 'MOVE'): void {
    this.clear()
    this.kind = kind
    const { drawing } = this.view
    const [specials, normals] = splitSpecials(entities, kind)
    const isStored = (entity: DbEntity) => drawing.getObject(entity.selId) === entity
    this.stored = normals.filter(isStored)
    this.unstored = normals.filter((entity) => !isStored(entity))
    const pixel = 1 / Matrix.calcScaleValue(this.view.getTransformInActiveViewport())
    if (this.unstored.length) this.block = asBlock(drawing, thinned(this.unstored, pixel))
    this.copies = specials.map((origin) => ({ origin, copy: previewOf(origin) }))
  }

  /** From where the entities stand, not from where they were shown last. */
  show(motions: readonly Motion[]): void {
    this.motions = motions
    const matrix = motionMatrix(motions)
    if (this.stored.length) this.view.showTransformed(this.stored, matrix)
    if (this.block) {
      this.block.replaceAttrs({ ...this.block.attrs, ...UNMOVED })
      this.block.transformBy(matrix)
      this.view.onUpdateEntity([this.block])
    }
    for (const { origin, copy } of this.copies) {
      putBack(copy, origin)
      applyMotions(copy, motions)
    }
    if (this.copies.length) this.view.onUpdateEntity(this.copies.map(({ copy }) => copy))
  }
  setPosition(offset: Point): void {
    this.show([{ translate: offset }])
  }
  translate(offset: Point): void {
    this.show([...this.motions, { translate: offset }])
  }

  /** After the entities themselves have changed. */
  clearCaches(): void {
    const { motions, kind } = this
    this.setChildren(this.origins, kind)
    if (motions.length) this.show(motions)
  }

  private get origins(): DbEntity[] {
    return [...this.stored, ...this.unstored, ...this.copies.map(({ origin }) => origin)]
  }

  /** Copies at the place where they are shown. */
  getTransformedChildren(): DbEntity[] {
    return this.origins.map((origin) => {
      const copy = previewOf(origin)
      applyMotions(copy, this.motions)
      return copy
    })
  }

  clear(): void {
    if (this.stored.length) this.view.showTransformed([], null)
    if (this.block) this.view.onDestroyEntity([this.block, this.block.extract() as unknown as DbEntity])
    if (this.copies.length) this.view.onDestroyEntity(this.copies.map(({ copy }) => copy))
    this.stored = []
    this.unstored = []
    this.block = undefined
    this.copies = []
    this.motions = []
  }
}

function previewOf(entity: DbEntity): DbEntity {
  const copy = entity.clone()
  copy.status = 'preview'
  return copy
}
