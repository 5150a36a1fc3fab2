import type { Mesh, Object3D } from 'three'
import { tell, UserError } from '#common/program/notify.ts'
import type { ModelObject } from '../../model/meshData.ts'
import type { ViewerApi } from '../../viewer/host.ts'
import { materialsOf } from '../../viewer/materials.ts'
import type { SceneView } from '../../viewer/sceneView.ts'

/** Something of the user's that stands in the scene and on the server. */
export interface Kept {
  name: string
  object: Object3D
  visible: boolean
  /** Of its record on the server. */
  id?: string
  /** The server hasn't taken it as it is now. */
  isUnsaved?: boolean
  /** Hidden, while a tool shows what may become of it. */
  isEdited?: boolean
}

type Answer<T> = Promise<{ data: { result: T } }>

export interface Shelf<V extends Kept, R> {
  get(): Answer<R[]>
  add(record: R): Answer<string>
  update(record: R): Answer<unknown>
  del(id: string): ReturnType<ViewerApi['delReferenceObjData']>
  toRecord(value: V): R
  /** Nothing for a record that isn't needed. */
  toValue(record: R): V | undefined
  /** Gives an object its place: in the model's picture unless it is told otherwise. */
  place?(object: Object3D): void
  /** The list is another one, or something in it. */
  changed(): void
}

/** Deleted by somebody else. */
const isGone = (error: unknown) => error instanceof UserError && error.messageId === 'refusal.NOT_FOUND'

/** Takes something away for good. */
export function discard(view: SceneView, object: Object3D): void {
  view.removeHighLight(object as ModelObject)
  view.removeFromScene(object)
  object.traverse((part) => {
    if ('geometry' in part) (part as Mesh).geometry.dispose()
    for (const material of materialsOf(part)) {
      if ('map' in material) (material.map as { dispose(): void } | null)?.dispose()
      material.dispose()
    }
  })
}

/**
 * Objects by their names. What is done to them is seen at once; the server hears of it in turn, so that the last change
 * is what stays there.
 */
export class KeptObjects<V extends Kept, R extends { id?: string }> {
  readonly map = new Map<string, V>()
  /** What is going to be sent. */
  private readonly waiting = new Set<V>()
  private queue: Promise<void> = Promise.resolve()
  private isEnded = false

  constructor(
    private readonly view: SceneView,
    private readonly shelf: Shelf<V, R>,
  ) {}

  /** Once the server has answered all that was asked so far. */
  get settled(): Promise<void> {
    return this.queue
  }

  private inTurn(task: () => Promise<void>): Promise<void> {
    this.queue = this.queue.then(task).catch((error) => console.error(error))
    return this.queue
  }

  /** Shows what the server has. Says afterwards whether there was an answer. */
  async load(): Promise<boolean> {
    for (const value of [...this.map.values()]) this.forget(value)
    return this.refresh()
  }

  /** Shows what others have done. What the server hasn't taken from this page yet stays as it is here. */
  async refresh(): Promise<boolean> {
    let isThere = false
    await this.inTurn(async () => {
      const { data } = await this.shelf.get()
      isThere = true
      if (this.isEnded) return
      const isOwn = (value: V) => !value.id || this.isOnTheWay(value)
      const known = new Map([...this.map.values()].map((value) => [value.id, value]))
      const there = new Set(data.result.map(({ id }) => id))
      for (const value of [...this.map.values()]) if (!isOwn(value) && !there.has(value.id)) this.forget(value)
      for (const record of data.result) {
        const value = known.get(record.id)
        // One that is damaged takes no other along.
        try {
          if (!value || !isOwn(value)) this.take(record, value)
        } catch (error) {
          console.error(error)
        }
      }
      this.shelf.changed()
    })
    return isThere
  }

  /** Shows something as its record tells it, in the place of what was known. */
  private take(record: R, known?: V): void {
    const { shelf } = this
    if (known && JSON.stringify({ ...shelf.toRecord(known), id: known.id }) === JSON.stringify(record)) return
    if (known) this.forget(known)
    const value = shelf.toValue(record)
    if (!value) return
    value.name = this.freeName(value.name)
    // Whoever is changing it here goes on.
    this.show(known ? Object.assign(known, value) : value)
  }

  /** Shows something as it is now. */
  replace(value: V, next: Partial<V>): void {
    this.forget(value)
    this.show(Object.assign(value, next))
  }

  /** Two people may have given the same name. */
  private freeName(name: string): string {
    let free = name
    for (let i = 2; this.map.has(free); i++) free = `${name} (${i})`
    return free
  }

  /** Shows something of which the server needn't hear yet. */
  show(value: V): void {
    this.map.set(value.name, value)
    this.updateVisible(value)
    if (this.shelf.place) this.shelf.place(value.object)
    else this.view.addToScene(value.object)
  }

  private updateVisible({ object, visible, isEdited }: V): void {
    object.visible = visible && !isEdited
    this.view.isRender = true
  }

  /** Adds something, or puts it in the place of what was edited. */
  set(value: V, edited?: V): Promise<void> {
    const kept = edited ?? value
    if (edited) {
      this.map.delete(edited.name)
      discard(this.view, edited.object)
      // Its record may be on the way still.
      Object.assign(edited, value, { isEdited: false })
    }
    this.show(kept)
    return this.save(kept)
  }

  /** Whether the server still has to hear of a change. */
  isOnTheWay(value: V): boolean {
    return value.isUnsaved || this.waiting.has(value)
  }

  /** Sends something as it is by then. */
  save(value: V): Promise<void> {
    this.waiting.add(value)
    this.shelf.changed()
    return this.inTurn(async () => {
      this.waiting.delete(value)
      if (this.map.get(value.name) !== value) return
      try {
        await this.send(value)
        value.isUnsaved = false
      } catch (error) {
        console.info(error)
        value.isUnsaved = true
        tell('viewer3d.reference.unsaved', { name: value.name }, 'warning')
      }
      this.shelf.changed()
    })
  }

  private async send(value: V): Promise<void> {
    const { shelf } = this
    const record = shelf.toRecord(value)
    if (value.id)
      try {
        await shelf.update({ ...record, id: value.id })
        return
      } catch (error) {
        if (!isGone(error)) throw error
      }
    value.id = (await shelf.add(record)).data.result
  }

  setVisible(value: V, visible: boolean): Promise<void> {
    value.visible = visible
    this.updateVisible(value)
    return this.save(value)
  }

  /** Hides it while a tool shows what may become of it. */
  edit(value: V, isEdited: boolean): void {
    value.isEdited = isEdited
    this.updateVisible(value)
  }

  /** It goes once the server has let it go. */
  delete(value: V): Promise<void> {
    return this.inTurn(async () => {
      if (this.map.get(value.name) !== value) return
      try {
        if (value.id) await this.shelf.del(value.id)
      } catch (error) {
        if (!isGone(error)) {
          console.info(error)
          tell('viewer3d.reference.notDeleted', { name: value.name }, 'warning')
          return
        }
      }
      this.forget(value)
      this.shelf.changed()
    })
  }

  private forget(value: V): void {
    this.map.delete(value.name)
    discard(this.view, value.object)
  }

  dispose(): void {
    this.isEnded = true
  }
}
