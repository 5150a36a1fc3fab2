import { Box3, MOUSE, type OrthographicCamera, Quaternion, type Vector2, Vector3 } from 'three'
import { TrackballControls as Trackball } from 'three/addons/controls/TrackballControls.js'
import { calculateDelta, WHEEL_FACTOR } from '#common/page/wheel.ts'

export interface PagePoint {
  x: number
  y: number
}

const STATE = { NONE: -1, ROTATE: 0, ZOOM: 1, PAN: 2, TOUCH_ROTATE: 3, TOUCH_ZOOM_PAN: 4 } as const

const axis = new Vector3()
const direction = new Vector3()
const center = new Vector3()
const turn = new Quaternion()
const before = new Vector3()
const after = new Vector3()

/** What the class below us keeps to itself in its types. */
interface Inside {
  state: number
  _eye: Vector3
  _lastZoom: number
  _movePrev: Vector2
  _moveCurr: Vector2
  _panStart: Vector2
  _panEnd: Vector2
  /** Those that are down, the lifted one still among them. */
  _pointers: readonly PointerEvent[]
  _pointerPositions: Record<number, Vector2>
  _getMouseOnCircle(pageX: number, pageY: number): Vector2
  _trackPointer(event: PointerEvent): void
  _onMouseWheel: (event: WheelEvent) => void
  _onTouchStart: (event: PointerEvent) => void
  _onTouchMove: (event: PointerEvent) => void
  _onTouchEnd: (event: PointerEvent) => void
}

/**
 * Moves the camera: the right button or one finger turns, the middle button moves, the wheel or two fingers enlarge
 * what is under them.
 */
export class TrackballControls extends Trackball {
  declare object: OrthographicCamera
  /** Where the user's own system of coordinates stands, round which the view then turns. */
  getPivot?: () => Vector3 | undefined
  /** Round the model as it stands now. */
  box = new Box3()
  /** The smallest zoom that the wheel reaches. */
  zoomMin = 0
  /** Between two fingers; 0 before they moved. */
  private moveLastDist = 0

  constructor(camera: OrthographicCamera, domElement: HTMLElement | null = null) {
    super(camera)
    this.staticMoving = true
    this.rotateSpeed = 2
    this.mouseButtons = { LEFT: null, MIDDLE: MOUSE.PAN, RIGHT: MOUSE.ROTATE }
    Object.assign(this.inside, {
      _onMouseWheel: this.onMouseWheel,
      _onTouchStart: this.onTouchStart,
      _onTouchMove: this.onTouchMove,
      _onTouchEnd: this.onTouchEnd,
    })
    if (!domElement) return
    this.connect(domElement)
    this.handleResize()
  }

  private get inside(): Inside {
    return this as unknown as Inside
  }

  private readonly onMouseWheel = (event: WheelEvent): void => {
    if (!this.enabled || this.noZoom) return
    event.preventDefault()
    const notches = calculateDelta(event)
    if (notches) this.zoomBasePos({ x: event.pageX, y: event.pageY }, notches > 0, WHEEL_FACTOR ** Math.abs(notches))
  }

  private readonly onTouchStart = (event: PointerEvent): void => {
    this.inside._trackPointer(event)
    this.followFingers()
    this.dispatchEvent({ type: 'start' })
  }

  private readonly onTouchMove = (event: PointerEvent): void => {
    const { _moveCurr, _pointers, _pointerPositions } = this.inside
    this.inside._trackPointer(event)
    const [first, second] = _pointers.map(({ pointerId }) => _pointerPositions[pointerId])
    if (!second) {
      _moveCurr.copy(this.inside._getMouseOnCircle(event.pageX, event.pageY))
      return
    }
    if (this.noZoom) return
    const distance = first.distanceTo(second)
    const last = this.moveLastDist
    this.moveLastDist = distance
    // Fingers report many small moves, so what is between them keeps up with them. A pinch without change makes smaller.
    const scale = distance === last ? WHEEL_FACTOR : Math.min(WHEEL_FACTOR, Math.max(distance / last, last / distance))
    this.zoomBasePos({ x: (first.x + second.x) / 2, y: (first.y + second.y) / 2 }, distance > last, scale)
  }

  private readonly onTouchEnd = (event: PointerEvent): void => {
    this.followFingers(event.pointerId)
    this.dispatchEvent({ type: 'end' })
  }

  /** Begins anew with the fingers that are down. */
  private followFingers(lifted?: number): void {
    const { inside } = this
    const [first, second] = inside._pointers
      .filter(({ pointerId }) => pointerId !== lifted)
      .map(({ pointerId }) => inside._pointerPositions[pointerId])
    inside.state = second ? STATE.TOUCH_ZOOM_PAN : first ? STATE.TOUCH_ROTATE : STATE.NONE
    this.moveLastDist = second ? first.distanceTo(second) : 0
    if (first) inside._movePrev.copy(inside._moveCurr.copy(inside._getMouseOnCircle(first.x, first.y)))
  }

  /** Zooms by a factor and keeps what is under a point of the page where it is. */
  zoomBasePos(zoomPos: PagePoint, isEnlarge: boolean, scalc = WHEEL_FACTOR): void {
    const camera = this.object
    const zoom = isEnlarge ? camera.zoom * scalc : camera.zoom > this.zoomMin ? camera.zoom / scalc : camera.zoom
    if (!Number.isFinite(zoom) || zoom <= 0 || zoom === camera.zoom) return
    this.toWorld(zoomPos, before)
    camera.zoom = zoom
    camera.updateProjectionMatrix()
    this.shift(before.sub(this.toWorld(zoomPos, after)))
    this.update()
  }

  /** Brings what is under the first point of the page to the second one. */
  moveCamera(from: PagePoint, to: PagePoint): void {
    this.toWorld(from, before)
    this.shift(before.sub(this.toWorld(to, after)))
    this.update()
  }

  /** A point of the page in the plane that the camera looks at. */
  private toWorld({ x, y }: PagePoint, result: Vector3): Vector3 {
    const { left, top, width, height } = this.screen
    this.object.updateMatrixWorld()
    return result
      .set((2 * (x - left)) / (width || 1) - 1, 1 - (2 * (y - top)) / (height || 1), 0)
      .unproject(this.object)
  }

  /** Moves camera and target together, across the line of sight. */
  private shift(way: Vector3): void {
    direction.subVectors(this.object.position, this.target).normalize()
    way.addScaledVector(direction, -way.dot(direction))
    this.object.position.add(way)
    this.target.add(way)
    this.tellOfChange()
  }

  /** The class below us takes small steps for none, and a small model is moved by small steps. */
  private tellOfChange(): void {
    this.inside._lastZoom = Number.NaN
  }

  /** The user's system; else the origin when it lies in the model, and the model's middle when it doesn't. */
  private get pivot(): Vector3 {
    const own = this.getPivot?.()
    if (own) return own
    center.set(0, 0, 0)
    return this.box.isEmpty() || this.box.containsPoint(center) ? center : this.box.getCenter(center)
  }

  /** Called by `update`. */
  protected _rotateCamera(): void {
    const { _moveCurr, _movePrev, _eye } = this.inside
    const x = _moveCurr.x - _movePrev.x
    const y = _moveCurr.y - _movePrev.y
    const length = Math.hypot(x, y)
    if (!length) return
    const { up } = this.object
    direction.crossVectors(up, _eye).setLength(x).addScaledVector(axis.copy(up).normalize(), y)
    turn.setFromAxisAngle(axis.crossVectors(direction, _eye).normalize(), length * this.rotateSpeed)
    const { pivot } = this
    this.target.sub(pivot).applyQuaternion(turn).add(pivot)
    _eye.applyQuaternion(turn)
    up.applyQuaternion(turn)
    _movePrev.copy(_moveCurr)
    this.tellOfChange()
  }

  protected _panCamera(): void {
    const { _panEnd, _panStart, _eye } = this.inside
    const { up, zoom, right, left, top, bottom } = this.object
    const x = ((_panEnd.x - _panStart.x) * (right - left)) / zoom
    const y = ((_panEnd.y - _panStart.y) * (top - bottom)) / zoom
    if (!x && !y) return
    this.target
      .addScaledVector(axis.crossVectors(_eye, up).normalize(), x)
      .addScaledVector(axis.cross(_eye).normalize(), y)
    _panStart.copy(_panEnd)
    this.tellOfChange()
  }

  protected _zoomCamera(): void {
    // Two fingers have zoomed already.
    const { _zoomCamera } = Trackball.prototype as unknown as { _zoomCamera(): void }
    if (this.inside.state !== STATE.TOUCH_ZOOM_PAN) _zoomCamera.call(this)
  }

  override handleResize(): void {
    const { width, height } = this.screen
    const { left, top } = this.screen
    super.handleResize()
    // A hidden page has no size; what was known is better.
    if (!this.screen.width || !this.screen.height) Object.assign(this.screen, { left, top, width, height })
  }
}
