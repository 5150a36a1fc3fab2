import { Group, Vector3 } from 'three'
import { CAxis, CAxisName, CBasePoint, CEndPoint, CName } from '../../viewer/axisMarks.ts'
import { keepScreenSize } from '../../viewer/camera/fitBox.ts'
import type { SceneView } from '../../viewer/sceneView.ts'

/** Pixels. */
const LENGTH = 60

const parts = [
  { name: 'xAxis', text: 'X', dir: new Vector3(1, 0, 0), color: '#E5484D' },
  { name: 'yAxis', text: 'Y', dir: new Vector3(0, 1, 0), color: '#30A46C' },
  { name: 'zAxis', text: 'Z', dir: new Vector3(0, 0, 1), color: '#3E63DD' },
] as const

/** Letters; a name is painted on a square as high as it is wide. */
const LONGEST = 16

const NAME_COLOR = '#1D2733'

/** Three named axes that keep their size on the screen. */
export class SystemObject extends Group {
  constructor(
    private readonly view: SceneView,
    name: string,
  ) {
    super()
    this.name = name
    this.add(Object.assign(new CBasePoint({ color: '#F5A623' }), { name: 'basePoint' }))
    for (const { name, text, dir, color } of parts) {
      const end = dir.clone().multiplyScalar(LENGTH)
      const axis = new CAxis({ end, color })
      axis.name = name
      axis.add(
        new CEndPoint({ start: end, dir, color, radius: 3.5, height: 12 }),
        new CAxisName({ text, color, pos: dir.clone().multiplyScalar(LENGTH + 14) }),
      )
      this.add(axis)
    }
    const text = name.length > LONGEST ? `${name.slice(0, LONGEST)}…` : name
    if (text) this.add(new CName({ text, color: NAME_COLOR, pos: new Vector3(-12, -12, -12) }))
    // Its box would be that of another zoom.
    this.traverse((part) => {
      part.frustumCulled = false
    })
  }

  override updateMatrix(): void {
    keepScreenSize(this, this.view.camera.zoom)
    super.updateMatrix()
  }
}
