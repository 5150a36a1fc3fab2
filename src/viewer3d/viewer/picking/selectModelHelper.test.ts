/*
 * Drives selection as a user would: a point of the model is projected to a place on the canvas,
 * and the pointer events or queries of the view's selectJig are given that place. Each test opens
 * a view of its own, so selections, moved parts and added objects don't carry over. Where a tool's
 * selection is meant, viewOnly is switched off before selectType is set; the first test leaves it
 * as it comes.
 */
import { BoxGeometry, BufferGeometry, Group, Line, Mesh, Plane, PlaneGeometry, Vector3 } from 'three'
import { expect, it } from 'vitest'
import { openTestView } from '#testing/viewer.ts'
import type { FileView } from '../fileView.ts'

/**
 * Projection gives -1 to 1 on both axes with y upwards, while the canvas is 800 by 600 with y
 * downwards: (0, 0) becomes (400, 300), and (-1, 1) the upper left corner.
 */
function placeOf({ sceneView: { camera } }: FileView, x: number, y: number, z: number) {
  const point = new Vector3(x, y, z).project(camera)
  return { clientX: (point.x + 1) * 400, clientY: (1 - point.y) * 300, button: 0 }
}

/** What the pointer does: it comes, and presses. */
function click(view: FileView, x: number, y: number, z: number) {
  const place = placeOf(view, x, y, z)
  view.selectJig.onMouseMove(place)
  view.selectJig.onMouseDown(place)
}

/**
 * Adding 0 turns -0 into 0, which toEqual tells apart: -0.04 would otherwise round to -0.
 */
const round = (point?: Vector3) => point?.toArray().map((value) => Math.round(value * 10) / 10 + 0)

it('marks parts for who only looks: a click on one more, a click on it once more, a click on nothing', async () => {
  const view = await openTestView('Fitting')
  const { selectJig, structureStore } = view
  const told: (string | undefined)[] = []
  view.events.on('emitClickCanvas', (node) => told.push(node?.name))
  const names = () => [...selectJig.selectSet].map((id) => structureStore.getTreeNodeMap.get(id)?.name)
  click(view, 70, 0, 12)
  click(view, -62, -34, 20)
  expect(names()).toEqual(['Plate', 'Bolt'])
  click(view, 70, 0, 12)
  expect(names()).toEqual(['Bolt'])
  selectJig.onMouseMove({ clientX: 1, clientY: 1 })
  selectJig.onMouseDown({ clientX: 1, clientY: 1, button: 0 })
  expect(names()).toEqual([])
  // The click that takes the plate out of the selection is told with its name too; only the one on
  // nothing gives undefined.
  expect(told).toEqual(['Plate', 'Bolt', 'Plate', undefined])
})

it('takes the kinds that a tool wants, as far as the bar allows them', async () => {
  const view = await openTestView('Box')
  const { selectJig } = view
  selectJig.viewOnly = false
  const edge = placeOf(view, 20, 0, 20)
  const kindAt = (place: typeof edge) => {
    selectJig.onMouseMove(place)
    return selectJig.hoverObj?.specificType
  }
  selectJig.selectType = ['plane', 'line', 'solid']
  expect(kindAt(edge)).toBe('line')
  selectJig.capture = { face: true, edge: false, point: true }
  // The bar takes 'line' out of what the tool asked for, but 'solid' stays although the bar has no
  // entry for it. The same place then gives the face beside the edge.
  expect(selectJig.selectType).toEqual(['plane', 'solid'])
  expect(kindAt(edge)).toBe('plane')
  selectJig.selectType = ['circle']
  expect(kindAt(edge)).toBeUndefined()
  // A click on nothing leaves what a tool has selected.
  selectJig.capture = undefined
  selectJig.selectType = ['plane']
  click(view, 20, 15, 20)
  selectJig.onMouseMove({ clientX: 1, clientY: 1 })
  selectJig.onMouseDown({ clientX: 1, clientY: 1, button: 0 })
  expect(selectJig.selectSet.size).toBe(1)
})

it('snaps to corners and middles, moves its mark along, and gives the point that is marked', async () => {
  const view = await openTestView('Fitting')
  const { selectJig } = view
  selectJig.viewOnly = false
  selectJig.selectType = ['point']
  const markAt = (x: number, y: number, z: number) => {
    selectJig.onMouseMove(placeOf(view, x, y, z))
    const mark = round(selectJig.hoverPoint?.position)
    // The mark on screen and the point handed to a tool have to agree, also when there is neither.
    expect(round(selectJig.getObjIntersect(selectJig.hoverObj).displayPointPos)).toEqual(mark)
    return mark
  }
  // Where the straight edges of the plate end, and at the rim of the hole in it.
  expect(markAt(67, -49, 12)).toEqual([68, -50, 12])
  expect(markAt(79, -37, 12)).toEqual([80, -38, 12])
  // The pointer is on the rim, 6 units from the middle to which the mark jumps.
  expect(markAt(68, -34, 12)).toEqual([62, -34, 12])
  expect(markAt(0, -30, 12)).toBeUndefined()
  // Also where the part was moved to.
  const [plate] = view.sceneView.meshDataMap.keys()
  // The plate's top goes from z 12 to -48, so the same corners and middle are expected 60 lower.
  view.sceneView.setBatchedObjectOffset(plate, new Vector3(0, 0, -60))
  expect(markAt(79, -37, -48)).toEqual([80, -38, -48])
  expect(markAt(68, -34, -48)).toEqual([62, -34, -48])
})

it('a handle is grasped before the model behind it, but not by its letters', async () => {
  const view = await openTestView('Box')
  const { selectJig, sceneView } = view
  const handle = new Group()
  const part = (x: number, text?: string) =>
    Object.assign(new Mesh(new BoxGeometry(4, 4, 4)), { text })
      .translateX(x)
      .translateY(15)
      .translateZ(10)
  // Both stand at z 10 inside the box, whose top is at z 20, so the model covers them from every
  // side.
  const [arrow, letter] = [part(10), part(30, 'X')]
  handle.add(arrow, letter)
  sceneView.addMark(handle)
  const seenAt = (x: number) => selectJig.getIntersect(placeOf(view, x, 15, 10)).intersectObj
  // As a mere mark the handle isn't grasped; it has to be the view's movePartMesh.
  expect(seenAt(10)).not.toBe(arrow)
  sceneView.movePartMesh = handle
  expect(seenAt(10)).toBe(arrow)
  expect(seenAt(30)?.solidId).toBe([...sceneView.meshDataMap.keys()][0])
})

it('what a tool shows in the picture is picked like the model, and the model only where it is not cut away', async () => {
  const view = await openTestView('Box')
  const { selectJig, sceneView } = view
  selectJig.viewOnly = false
  selectJig.selectType = ['plane', 'line']
  // Keeps what has z up to 10: a point at z 19 has distance -9 and is cut away, one at z 5 has
  // distance 5 and stays.
  sceneView.clippingPlanes = [new Plane(new Vector3(0, 0, -1), 10)]
  const cut = Object.assign(new Mesh(new PlaneGeometry(40, 30)), { occId: 'cut', specificType: 'plane' })
  cut.position.set(20, 15, 10)
  // At z 40 it lies on the side that the section takes away, yet it is still picked, since only
  // planes of its own material would cut it.
  const axis = new Line(new BufferGeometry().setFromPoints([0, 50, 60].map((x) => new Vector3(x, 15, 40))))
  sceneView.addToScene(cut)
  sceneView.addToScene(Object.assign(axis, { occId: 'axis', specificType: 'line' }))
  // Setting a position doesn't change matrixWorld, which picking reads; without this step the cut
  // could still be looked for at the origin.
  sceneView.scene.updateMatrixWorld()
  const seenAt = (x: number, y: number, z: number) => selectJig.getIntersect(placeOf(view, x, y, z)).intersectObj
  expect([seenAt(20, 15, 10)?.occId, round(seenAt(20, 15, 10)?.point)]).toEqual(['cut', [20, 15, 10]])
  expect(seenAt(55, 15, 40)?.occId).toBe('axis')
  expect(seenAt(40, 15, 5)?.measureData?.vDir).toMatchObject({ x: 1, y: 0, z: 0 })
  // Through the air that the section left.
  expect(seenAt(20, 0, 19)?.occId).not.toBe(seenAt(20, 0, 5)?.occId)
})

it('a rectangle takes what lies in it, or all that it touches', async () => {
  const view = await openTestView('Fitting')
  const { selectJig, structureStore } = view
  const names = (ids: string[]) => ids.map((id) => structureStore.getTreeNodeMap.get(id)?.name).sort()
  const all = [
    { x: 0, y: 0 },
    { x: 800, y: 600 },
  ]
  expect(names(selectJig.boxSelect(all[0], all[1]))).toEqual(['Ball', 'Bolt', 'Bolt', 'Bracket', 'Plate', 'Ring'])
  const { clientX: x, clientY: y } = placeOf(view, 70, 0, 12)
  // Dragged down to the right, the rectangle takes only parts that lie wholly in it, and 4 pixels
  // can't hold the plate. Dragged the other way, the same rectangle takes what it touches.
  expect(selectJig.boxSelect({ x: x - 2, y: y - 2 }, { x: x + 2, y: y + 2 })).toEqual([])
  expect(names(selectJig.boxSelect({ x: x + 2, y: y + 2 }, { x: x - 2, y: y - 2 }))).toEqual(['Plate'])
})
