/** What one notch of the wheel enlarges by. */
export const WHEEL_FACTOR = 1.2
/** Pixels that browsers report for one notch. */
const NOTCH = 100
const LINE_HEIGHT = 33

/** Notches of the wheel, positive away from the user. Fingers on a touch pad give fractions of one. */
export function calculateDelta(event: Pick<WheelEvent, 'deltaY' | 'deltaMode' | 'ctrlKey'>): number {
  const pixels = event.deltaMode === 0 ? event.deltaY : event.deltaY * LINE_HEIGHT
  // Browsers report pinching on a touch pad as small wheel steps with Ctrl.
  const notches = (-pixels / NOTCH) * (Math.abs(pixels) < 50 && event.ctrlKey ? 5 : 1)
  return Math.max(-3, Math.min(3, notches))
}

/** Most wheels turn by whole notches, and a power takes longer than the rest of the event. */
export const calculateFactor = (delta: number): number =>
  delta === 1 ? WHEEL_FACTOR : delta === -1 ? 1 / WHEEL_FACTOR : WHEEL_FACTOR ** delta
