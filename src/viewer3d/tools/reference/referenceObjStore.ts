import { Vector3 } from 'three'
import { tell } from '#common/notify.ts'
import type { ReferenceObjData } from '#common/protocol/models.ts'
import type { ModelObject } from '../../model/meshData.ts'
import type { FileView } from '../../viewer/fileView.ts'
import { constructions } from './constructions.ts'
import { createObject, type ReferenceForm } from './forms.ts'
import { type Kept, KeptObjects } from './keptObjects.ts'

export interface ReferenceObject extends ReferenceForm, Kept {
  object: ModelObject
}

const keyOf = { 1: 'reference_point_', 2: 'reference_Axis_', 3: 'reference_plane_' } as const

const plain = ({ x, y, z }: Vector3) => ({ x, y, z })

/** The user's points, axes, planes and coordinate systems of the model. */
export class ReferenceObjStore {
  readonly objects: KeptObjects<ReferenceObject, ReferenceObjData>

  constructor(private readonly view: FileView) {
    const { viewerApi: api, fileInfo } = view.host
    const drawingId = fileInfo.id
    this.objects = new KeptObjects(view.sceneView, {
      get: () => api.getReferenceObjData(drawingId),
      add: (record) => api.addReferenceObjData(record),
      update: (record) => api.updateReferenceObjData(record),
      del: (id) => api.delReferenceObjData(id),
      toRecord: (value) => formatReferenceObj(value, drawingId),
      toValue: (record) => this.readObject(record),
      changed: () => {
        view.events.emit('noticeUpdateReferenceObjDlg')
        view.events.emit('noticeUpdateReferenceObjManageDlg')
      },
    })
  }

  /** Shows what was kept of this model. */
  async load(): Promise<void> {
    if (!(await this.objects.load())) tell('viewer3d.reference.notLoaded', {}, 'error')
  }

  /** What a form looks like once it is applied: it is picked and measured like the model. */
  createApplied(name: string, form: ReferenceForm): ReferenceObject {
    const object = createObject(form, 'apply')
    const key = keyOf[form.referenceType] + name
    object.name = name
    const { selectJig } = this.view
    // Where nobody asks for planes, one clicks through them.
    const isPicked = () => !object.isReferencePlane || selectJig.selectType.includes('plane')
    Object.defineProperty(object, 'occId', { get: () => (isPicked() ? key : undefined) })
    return { ...form, name, object, visible: true }
  }

  private readObject({ id, name, disabled, referenceType, referenceData }: ReferenceObjData): ReferenceObject {
    const { passType, offset, rotate, originPoints } = referenceData
    if (!constructions[referenceType]?.[Number(passType)]) throw new Error(`"${name}" is of an unknown kind`)
    const [moved, rotation, ...points] = [offset, rotate, ...originPoints].map(({ x, y, z }) => new Vector3(x, y, z))
    const form = { referenceType, passType, offset: moved, rotation, originPoints: points }
    return { ...this.createApplied(name, form), visible: disabled, id }
  }

  /** The object of a key, for whoever lit it up. */
  findObject(key: string): ModelObject | undefined {
    for (const { name, referenceType, object } of this.objects.map.values())
      if (keyOf[referenceType] + name === key) return object
    return undefined
  }

  dispose(): void {
    this.objects.dispose()
  }
}

function formatReferenceObj(value: ReferenceObject, drawingId: string): ReferenceObjData {
  const { name, visible, referenceType, passType, offset, rotation, originPoints, object } = value
  return {
    name,
    referenceType,
    drawingId,
    // The name says the opposite, and stored records depend on it.
    disabled: visible,
    referenceData: {
      passType,
      offset: plain(offset),
      rotate: plain(rotation),
      matrix: object.matrix.toArray(),
      originPoints: originPoints.map(plain),
    },
  }
}
