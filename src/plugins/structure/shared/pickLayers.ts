import type { BaseJig } from '#commands/framework/stages/baseJig.ts'
import { BaseVirtualStage } from '#commands/framework/stages/loopStage.ts'
import type { StepSource } from '#commands/framework/input/vocabulary.ts'
import type { DbEntity } from '#database/core/objects/entity.ts'
import { layerNames } from '../settings/settings.ts'

const layerOf = (entity: DbEntity): string => entity.layer?.name ?? ''

export interface LayerRequest {
  /** Names that are known already, joined by ",". */
  value: string
  /** The names after Enter, without repeats. Esc leaves them as they were, and nobody hears of it. */
  onPicked(value: string): void
}

/** The user points at entities, and all that lies on their layers lights up with them. Shift takes a layer out again. */
abstract class PickLayersStage extends BaseVirtualStage {
  abstract readonly request: LayerRequest
  private readonly names = new Set<string>()
  private selectedBefore: DbEntity[] = []
  private shown: ReadonlySet<DbEntity> = new Set()
  private isGrowing = false
  private unwatch?: () => void

  private get selectSet() {
    return this.drawing.selectSet
  }

  override onPrepare(): void {
    this.selectedBefore = this.selectSet.data
    for (const name of layerNames(this.request.value)) this.names.add(name)
    this.selectSet.reset()
  }

  override onStartStage(): void {
    this.setCursor('rect')
    this.setUserInputControls({ DrawAcquireInputLine: false, ReserveMessageOnly: true })
    this.setMessage(this.ownerJig.text('structure.pickLayers'))
    void this.acquireSelectionSet([], undefined, { filterFunction: (entity) => layerOf(entity) !== '' })
    this.grow()
    this.unwatch = this.selectSet.onChange.addEventListener(() => this.follow())
  }

  /** Whole layers come and go with one of their entities. */
  private follow(): void {
    // What the stage itself selects is no wish of the user.
    if (this.isGrowing) return
    const { data, dataSet } = this.selectSet
    const gone = [...this.shown].filter((entity) => !dataSet.has(entity) && !entity.isDestroyed())
    const fresh = data.filter((entity) => !this.shown.has(entity))
    if (!gone.length && !fresh.length) return
    for (const entity of gone) this.names.delete(layerOf(entity))
    for (const entity of fresh) this.names.add(layerOf(entity))
    this.grow()
  }

  private grow(): void {
    const { names, selectSet, ownerJig } = this
    const isWanted = (entity: DbEntity) => entity.selectable && entity.display && names.has(layerOf(entity))
    const shown = new Set(this.drawing.activeEntities.filter(isWanted).slice(0, ownerJig.maxSelectEntities))
    this.shown = shown
    this.isGrowing = true
    selectSet.removeEntitiesImp(selectSet.data.filter((entity) => !shown.has(entity)))
    selectSet.addEntitiesImp([...shown])
    this.isGrowing = false
  }

  override canMoveToNextStage(_stage: number, source: StepSource): boolean {
    return source === 'enter'
  }
  override onStopStage(): void {
    this.request.onPicked([...this.names].join(','))
  }

  override onEndStage(needEnd?: boolean): void {
    this.restore()
    super.onEndStage(needEnd)
  }
  override onCleanup(): void {
    this.restore()
  }
  private restore(): void {
    this.unwatch?.()
    if (this.unwatch) this.selectSet.reset()
    this.unwatch = undefined
    this.selectSet.addEntities(this.selectedBefore.filter((entity) => !entity.isDestroyed()))
    this.selectedBefore = []
  }
}

/** Interrupts a jig until its user has picked layers; then its present step begins again. */
export function pickLayers(jig: BaseJig, request: LayerRequest): void {
  jig.interrupt(
    class extends PickLayersStage {
      readonly request = request
    },
  )
}
