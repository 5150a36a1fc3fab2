/*
 * Holds the layers, electrical model records and settings of a project, and formats
 * cross-reference text from those settings. Activating a drawing loads the shared state: if the
 * attributes have `properties`, the model sets are refilled from them, otherwise layers are built
 * from the attribute records. One call takes just one of these two paths. Module checks and
 * reference formatting read the attributes anew on each call, whereas sets and layers stay as they
 * were last loaded.
 */
import { ObjectNameEnum } from '#common/objectTypes.ts'
import type { DbDrawing } from '../drawing/drawing.ts'
import type { DbLayer, LayerAttrs } from './layer.ts'
import type { DbLayerGroup, LayerGroupAttrs } from './layerGroup.ts'
import { DbObject } from '../objects/object.ts'
import type { ObjectAttrs } from '../objects/record.ts'

/** Discipline modules that a project is set up for. */
export const ProjectModuleKind = {
  Architecture: 'architecture',
  Electrical: 'electrical',
  Mechanical: 'mechanical',
  Hvac: 'hvac',
  Wsd: 'wsd',
  Structure: 'structure',
} as const
export type ProjectModuleKind = (typeof ProjectModuleKind)[keyof typeof ProjectModuleKind]

/**
 * Each name is both a key in `properties` and a Set field of DbProject, so an entry added here
 * needs a field of the same name.
 */
const modelSets = [
  'lobjectSet',
  'networkSet',
  'signalCodeSet',
  'connectionSet',
  'wireSet',
  'offpageSet',
  'cableMarkers',
  'termStripSet',
  'jumperSet',
  'partSet',
] as const

export interface ProjectAttrs extends ObjectAttrs {
  name?: string
  modules?: string[]
  layers?: LayerAttrs[]
  layerGroups?: LayerGroupAttrs[]
  properties?: {
    crossReference?: { sameDrawingFormat?: string; betweenDrawingFormat?: string }
    [key: string]: any
  }
}

/** What the drawings of one project share. */
export class DbProject extends DbObject<ProjectAttrs> {
  static override readonly typeName = ObjectNameEnum.Project

  currBatchIndex = 0
  maxBatchIndex = 0
  layers: DbLayer[] = []
  layerGroups: DbLayerGroup[] = []
  readonly familyMaps = new Map<string, unknown>()
  readonly lobjectSet = new Set<unknown>()
  readonly networkSet = new Set<unknown>()
  readonly signalCodeSet = new Set<unknown>()
  readonly connectionSet = new Set<unknown>()
  readonly wireSet = new Set<unknown>()
  readonly offpageSet = new Set<unknown>()
  readonly cableMarkers = new Set<unknown>()
  readonly termStripSet = new Set<unknown>()
  readonly jumperSet = new Set<unknown>()
  readonly partSet = new Set<unknown>()
  shareProps: Record<string, unknown> = {}
  activeDrawing?: DbDrawing

  setActiveDrawing(drawing: DbDrawing): void {
    this.activeDrawing = drawing
    if (this.attrs.properties) this.electricalModels(this.attrs.properties)
    else this.initProjectLayers(this.attrs.layers ?? [])
  }

  electricalModels(properties: NonNullable<ProjectAttrs['properties']>): void {
    for (const name of modelSets) {
      const set = this[name]
      // The sets are emptied and refilled in place, so whoever holds one sees the new records. A
      // key missing from `properties` leaves its set empty.
      set.clear()
      for (const record of (properties[name] as unknown[] | undefined) ?? []) set.add(record)
    }
    // A shallow copy: new keys stay out of the attributes, but nested values are still shared with
    // them. Without `shareProps` this gives an empty object.
    this.shareProps = { ...properties.shareProps }
  }

  /** Objects of the drawing like any other, so that a change of theirs finds them. */
  initProjectLayers(layers: LayerAttrs[]): void {
    // Replaces the earlier array instead of adding to it, and hands over a copy of each record,
    // not the record itself.
    this.layers = layers.map((attrs) => this._drawing.createLayer({ ...attrs }))
  }

  isValid(): boolean {
    return Boolean(this.attrs.id)
  }

  /** The layer "0" of all drawings of the project, where it has one. */
  getZeroLayer(): DbLayer | undefined {
    return this.layers.find((layer) => layer.name === '0')
  }

  get modules(): string[] {
    return this.attrs.modules ?? []
  }
  isModuleActived(kind: ProjectModuleKind): boolean {
    return this.modules.includes(kind)
  }
  isArchDrawing(): boolean {
    return this.isModuleActived(ProjectModuleKind.Architecture)
  }
  isElectricalDrawing(): boolean {
    return this.isModuleActived(ProjectModuleKind.Electrical)
  }

  hasLayerGroup(id: string | undefined): boolean {
    return this.layerGroups.some((group) => group.selId === id)
  }
  destroyLayerGroup(group: DbLayerGroup): void {
    // Matches by identity, not by identifier, and builds a new array, so a loop over the old one
    // isn't disturbed.
    this.layerGroups = this.layerGroups.filter((g) => g !== group)
    // Its drawings list it with their own.
    this._drawing.destroyLayerGroup(group)
  }

  /** "%N" stands for the reference, "%S" for the sheet; each counts once. */
  getFormattedReference(sheet?: string | null, reference?: string | null, sameDrawing = false): string {
    if (!reference) return ''
    const formats = this.attrs.properties?.crossReference
    // An empty format falls back to the default just as a missing one does.
    const format = sameDrawing ? formats?.sameDrawingFormat || '%N' : formats?.betweenDrawingFormat || '%S.%N'
    // With the default "%S.%N", sheet "3" and reference "12" give "3.12". Replacer functions
    // insert the text literally, so a "$&" in a reference has no special meaning.
    return format.replace('%N', () => reference).replace('%S', () => sheet ?? '')
  }
}
