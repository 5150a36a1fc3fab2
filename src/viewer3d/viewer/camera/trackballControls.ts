import { MOUSE, type OrthographicCamera, Quaternion, type Vector2, Vector3 } from 'three'
import { TrackballControls as Trackball } from 'three/addons/controls/TrackballControls.js'

interface PagePoint {
  x: number
  y: number
}

const axis = new Vector3()
const direction = new Vector3()
const turn = new Quaternion()
const before = new Vector3()
const after = new Vector3()

/** What the class below us keeps to itself in its types. */
interface Inside {
  _eye: Vector3
  _movePrev: Vector2
  _moveCurr: Vector2
  _panStart: Vector2
  _panEnd: Vector2
  _onMouseWheel: (event: WheelEvent) => void
}

/** Moves the camera: the right button turns, the middle one moves, the wheel enlarges what is under the pointer. */
export class TrackballControls extends Trackball {
  declare object: OrthographicCamera
  /** The point round which the view turns; without one it is where the camera looks. */
  getPivot?: () => Vector3 | undefined
  /** The smallest zoom that the wheel reaches. */
  zoomMin = 0

  constructor(camera: OrthographicCamera, domElement: HTMLElement | null = null) {
    super(camera)
    this.staticMoving = true
    this.rotateSpeed = 2
    this.mouseButtons = { LEFT: null, MIDDLE: MOUSE.PAN, RIGHT: MOUSE.ROTATE }
    this.inside._onMouseWheel = (event) => {
      if (!this.enabled || this.noZoom) return
      event.preventDefault()
      if (event.deltaY) this.zoomBasePos({ x: event.pageX, y: event.pageY }, event.deltaY < 0)
    }
    if (!domElement) return
    this.connect(domElement)
    this.handleResize()
  }

  private get inside(): Inside {
    return this as unknown as Inside
  }

  /** Zooms by a factor and keeps what is under a point of the page where it is. */
  zoomBasePos(zoomPos: PagePoint, isEnlarge: boolean, scale = 1.2): void {
    const camera = this.object
    this.toWorld(zoomPos, before)
    if (isEnlarge) camera.zoom *= scale
    else if (camera.zoom > this.zoomMin) camera.zoom /= scale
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
    const pivot = this.getPivot?.()
    if (pivot) this.target.sub(pivot).applyQuaternion(turn).add(pivot)
    _eye.applyQuaternion(turn)
    up.applyQuaternion(turn)
    _movePrev.copy(_moveCurr)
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
  }
}
