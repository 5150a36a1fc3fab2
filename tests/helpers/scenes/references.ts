/*
 * Makes three saved drawings out of one, empties it, and attaches two of them to it as references.
 * The deeds then attach, detach, replace, restyle, clip or bind these. The ids of the saved
 * drawings are shared through one map by name, so saving has to come before attaching. References
 * and layers are searched anew for each deed, and one that isn't found makes the deed do nothing.
 */
import { nextTurn } from '#common/slices.ts'
import { projectEndpoints } from '#common/protocol/projects.ts'
import type { ExternalReference } from '#database/core/references/externalReferences.ts'
import type { DbLayer, LayerAttrs } from '#database/core/tables/layer.ts'
import { loadVersion, referencesIn, switchVersions } from '#editor/app/referenceVersions.ts'
import type { TextFont } from '#database/entities/text/font.ts'
import type { DbFontStore } from '#database/entities/text/fontStore.ts'
import * as layerPanel from '#ui/layers/layerChanges.ts'
import { removeReferences, updateReferences } from '#ui/references/changes.ts'
import type { Draughtsman } from '../networks/draughtsman.ts'
import { type Deed, p, scene } from './scene.ts'

type Panel = Parameters<typeof updateReferences>[0] & layerPanel.LayerEditor
/**
 * Only the drawing and its view are handed over, so the functions for layers and references must
 * get by with these two.
 */
const panelOf = ({ drawing, editor: { drawingView } }: Draughtsman) => ({ drawing, drawingView }) as unknown as Panel

/** The drawings to attach, by name. Everybody finds them in the list of drawings. */
const drawings = new Map<string, string>()

/**
 * Has the server copy the drawing and remembers the id of the copy. A second copy under the same
 * name takes the place of the first in the map.
 */
async function saveAs(person: Draughtsman, name: string): Promise<void> {
  const { id: drawingId, attrs } = person.drawing
  const body = { drawingId: drawingId as string, projectId: attrs.parent_id as string, name }
  const { result } = await person.client.api.http.call(projectEndpoints.copyDrawing, { body })
  drawings.set(name, result.id)
}
const attach =
  (name: string, x: number, y: number, replaced?: string): Deed =>
  async (person) => {
    const { editor } = person
    const former = replaced ? found(person, replaced) : undefined
    // A replacement needs the former reference. Without this line the drawing would be attached as
    // an additional one.
    if (replaced && !former) return
    await person.run(async () => {
      const props = { drawingId: drawings.get(name), replaces: former?.attrs.extractId }
      editor.triggerCmd('insertExternalReference', { props })
      // The click has to answer the question for the point, so it waits until the command asks it.
      // The loop also ends when the command is over, as it would otherwise run forever.
      while (editor.activeCmd && editor.activeCmd.jig?.question?.key !== 'point') await nextTurn()
      editor.click(x, y)
    })
  }

function found({ drawing }: Draughtsman, name: string): ExternalReference | undefined {
  const manager = referencesIn(drawing)
  const nameOf = ({ attrs }: ExternalReference) => manager.externalReferenceDrawing.get(attrs.extractId)?.attrs.name
  // The beginning of the name is enough, so 'Site' also finds 'Site later'. Deeds for the site
  // thus still work after 'later site'. If several match, the first is taken.
  return manager.getExternalReferences().find((reference) => nameOf(reference)?.startsWith(name))
}
const on =
  (name: string, work: (reference: ExternalReference, panel: Panel, person: Draughtsman) => unknown): Deed =>
  async (person) => {
    const reference = found(person, name)
    if (reference) await person.run(() => work(reference, panelOf(person), person))
  }
const use =
  (name: string, command: string, ...texts: string[]): Deed =>
  async (person) => {
    const reference = found(person, name)
    if (reference) await person.use(command, [reference], ...texts)
  }
/** Of any state of the drawing. */
const layer =
  (drawing: string, name: string, change: Partial<LayerAttrs>): Deed =>
  async (person) => {
    // The layer of a reference is known by the drawing at the start of its name and its own name
    // after the last bar. 'Site' and 'Roads' fit 'Site|Roads' as well as 'Site later|Roads'.
    const isMeant = (one: DbLayer) => one.name.startsWith(drawing) && one.name.endsWith(`|${name}`)
    const one = (person.drawing.layers as DbLayer[]).find(isMeant)
    if (one) await person.run(() => layerPanel.changeAttrs(panelOf(person), [one], change))
  }

/** A site and a garden lie under a line. The garden is attached to the site as well, of which there is a later state. */
export const references = scene(
  'references',
  async (person) => {
    // Binding fetches the usual fonts.
    const fonts = person.drawing.fontStore as DbFontStore
    // Both names get the font 'tiny', which must be in the store by now. A family that is already
    // there is kept.
    for (const family of ['arial', 'simplex']) if (!fonts.has(family)) fonts.add(family, fonts.get('tiny') as TextFont)
    // Each call adds a layer and one line on it, 3000 long at the given height.
    const draw = async (color: string, name: string, y: number) => {
      await person.change([], (transaction) => {
        const made = transaction.newLayer({ name, color })
        transaction.newEntity('line', { x1: 0, y1: y, x2: 3000, y2: y, layerId: made?.selId })
      })
    }
    // What a copy contains depends on its place in this order. Garden has only the trees, Site has
    // the roads and the attached garden too, and Site later also has the fences.
    await draw('3', 'Trees', 1000)
    await saveAs(person, 'Garden')
    await draw('5', 'Roads', 0)
    await attach('Garden', 0, 5000)(person)
    await saveAs(person, 'Site')
    await draw('1', 'Fences', 2000)
    await saveAs(person, 'Site later')
    const drawn = person.entities()
    // The entities were only needed for the copies. They are removed before anything is attached
    // for good, so that the scene holds one line and the references.
    await person.change(drawn, (transaction) => {
      for (const entity of drawn) transaction.destroyEntity(entity)
    })
    await person.click('drawLine', {}, p(0, 0), p(1000, 1000))
    await attach('Site', 0, 0)(person)
    await attach('Garden', 10_000, 0)(person)
    // Otherwise nobody can move them.
    const locked = (person.drawing.layers as DbLayer[]).filter(({ name }) => name === 'XREF')
    await person.run(() => layerPanel.changeAttrs(panelOf(person), locked, { locked: false }))
  },
  {
    'attach garden again': attach('Garden', 20_000, 0),
    'attach another drawing': attach('Site later', 0, 10_000),
    'detach site': on('Site', ({ attrs }, panel) => removeReferences(panel, attrs.extractId)),
    'detach garden': on('Garden', ({ attrs }, panel) => removeReferences(panel, attrs.extractId)),
    'unload site': on('Site', (site, panel) => updateReferences(panel, [site], { isXRefUnloaded: true })),
    'only here': on('Site', (site, panel) => updateReferences(panel, [site], { isOverlaid: true })),
    'pale site': on('Site', (site, panel) => updateReferences(panel, [site], { opacity: 50 })),
    'pale garden': on('Garden', (garden, panel) => updateReferences(panel, [garden], { opacity: 30 })),
    'later site': on('Site', async (site, panel) => {
      const id = drawings.get('Site later') as string
      // Stops if the reference shows the later state already or if that state can't be loaded,
      // since the switch below needs it.
      if (site.attrs.extractId === id || !(await loadVersion(panel.drawing as never, id))) return
      // The map leads from the id shown now to the id that is to replace it.
      await switchVersions(panel as never, [site], new Map([[site.attrs.extractId, id]]))
    }),
    'hide roads': layer('Site', 'Roads', { visible: false }),
    'colour of roads': layer('Site', 'Roads', { color: '6' }),
    'freeze trees': layer('Site', 'Trees', { frozen: true }),
    'colour of trees': layer('Site', 'Trees', { color: '2' }),
    'colour in garden': layer('Garden', 'Trees', { color: '4' }),
    'hide in garden': layer('Garden', 'Trees', { visible: false }),
    'replace garden': attach('Site later', 0, 10_000, 'Garden'),
    'move site': use('Site', 'move', '#0,0', '#500,0'),
    'scale site': use('Site', 'scale', '#0,0', '2'),
    'turn garden': use('Garden', 'rotate', '#10000,0', '90'),
    'clip site': on('Site', async (site, _panel, { editor, drawing }) => {
      // The command takes its object from the selection, so the site alone is selected before it
      // starts.
      drawing.selectSet.reset()
      drawing.selectSet.addEntities([site])
      await editor.triggerCmd('clipBlock')
      editor.click(-500, -500)
      editor.click(1000, 500)
    }),
    'bind garden': on('Garden', async (garden, _panel, { editor }) => {
      await editor.triggerCmd('createBlockFromXRef', { extractId: garden.attrs.extractId, isInsert: false })
      // The deed is over only when the reference itself is destroyed, not as soon as triggerCmd
      // returns.
      while (!garden.isDestroyed()) await nextTurn()
    }),
  },
)
