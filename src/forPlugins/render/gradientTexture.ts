/** Pictures of colours that run into each other, for `sourceImg` of an image. */

interface ColorStop {
  /** From 0 to 1. */
  offset: number
  color: string
}

/** Side of the square that is painted. */
const SIZE = 100

function paint(
  width: number,
  height: number,
  stops: readonly ColorStop[],
  create: (context: CanvasRenderingContext2D) => CanvasGradient,
): HTMLCanvasElement {
  const canvas = document.createElement('canvas')
  canvas.width = width
  canvas.height = height
  const context = canvas.getContext('2d') as CanvasRenderingContext2D
  const gradient = create(context)
  for (const { offset, color } of stops) gradient.addColorStop(offset, color)
  context.fillStyle = gradient
  context.fillRect(0, 0, SIZE, SIZE)
  return canvas
}

/** From one circle to another; between equal ones there is nothing. */
export function getRadialGradient(
  color1: string,
  color2: string,
  { width = SIZE, height = SIZE, x1 = 50, y1 = 50, r1 = 50, x2 = 50, y2 = 50, r2 = 50 } = {},
): HTMLCanvasElement {
  const stops = [color1, color2].map((color, offset) => ({ offset, color }))
  return paint(width, height, stops, (context) => context.createRadialGradient(x1, y1, r1, x2, y2, r2))
}

/** From left to right. */
export const getLinearTexture = (stops: readonly ColorStop[]): HTMLCanvasElement =>
  paint(SIZE, SIZE, stops, (context) => context.createLinearGradient(0, 0, SIZE, 0))
