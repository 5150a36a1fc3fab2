/*
 * Attaches a drawn pointer to a fake page, takes it off and attaches it again, without a DOM. What
 * came of it is read from the layers the page holds and the classes on its canvas. The steps build
 * on each other: the picture recorded after the first attachment is what the last one is compared
 * with.
 */
import { expect, test } from 'vitest'
import { DrawnCursor } from './cursor.ts'

/** As much of a page as the pointer needs. */
function fakeCanvas() {
  const layers = new Set<any>()
  const classes = new Set<string>()
  const element = () => {
    const made = { style: {} as Record<string, string>, innerHTML: '', children: [] as unknown[] }
    const append = (child: unknown) => void made.children.push(child)
    // Object.assign returns `made` itself, so what remove() deletes is the same object that
    // parentElement.append put into `layers`.
    return Object.assign(made, { append, remove: () => void layers.delete(made) })
  }
  const canvas = {
    style: {} as Record<string, string>,
    classList: { add: (name: string) => classes.add(name), remove: (name: string) => classes.delete(name) },
    ownerDocument: { createElement: element, createElementNS: element },
    parentElement: { append: (layer: unknown) => layers.add(layer) },
  }
  return { canvas: canvas as unknown as HTMLCanvasElement, layers, classes }
}

test('the pointer leaves with whoever works on the canvas, and comes back as it was', () => {
  const { canvas, layers, classes } = fakeCanvas()
  const cursor = new DrawnCursor(() => ({ cursorSize: 50, selectorSize: 10, color: '#fff', angle: 0 }))
  const drawn = () => [...layers].map(({ style, children }) => [style.visibility, children[0].innerHTML])
  // Nobody works here yet.
  cursor.setCursorBlock('cross')
  cursor.moveTo({ x: 1, y: 2 })
  expect(layers.size).toBe(0)

  cursor.createPreviewApplication(canvas)
  cursor.createPreviewApplication(canvas)
  cursor.moveTo({ x: 1, y: 2 })
  const before = drawn()
  expect(before).toEqual([['visible', expect.stringContaining('<')]])
  expect([...classes]).toEqual(['cursor-none'])

  cursor.removeTopGpuApp()
  cursor.removeTopGpuApp()
  expect([layers.size, classes.size, canvas.style.cursor]).toEqual([0, 0, ''])

  cursor.createPreviewApplication(canvas)
  // Removal forgot that the mouse was inside but kept the kind, so the same picture is back,
  // hidden until the next move.
  expect(drawn()).toEqual([['hidden', before[0][1]]])
  cursor.moveTo({ x: 3, y: 4 })
  expect(drawn()).toEqual(before)
})
