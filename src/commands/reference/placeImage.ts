/*
 * Lets the user choose a picture, place it and store it as an image entity. The jig runs through
 * three stages: choosing, the middle, and a point that gives size and angle. Loading is
 * asynchronous, so the jig waits in the first stage until a picture is there, or skips that stage
 * when one was handed in loaded. The command then uploads a file from the disk, if there is one,
 * and commits the image under its stored path.
 */
import { getResourceUrl } from '#common/page/page.ts'
import { tell, UserError } from '#common/program/notify.ts'
import { ObjectNameEnum } from '#common/objectTypes.ts'
import { isHeavySvg, readSvg } from '#common/svgWeight.ts'
import { WsdDlgKeyEnum } from '#common/program/panelKeys.ts'
import { ApiService } from '#database/api/apiService.ts'
import type { DbImage } from '#database/entities/image/image.ts'
import type { Point } from '#geometry/base/types.ts'
import { distance } from '#geometry/base/vec.ts'
import { BaseCmd } from '../framework/baseCmd.ts'
import { commitChanges, newEntityAttrs } from '../framework/commitChanges.ts'
import type { StepSource } from '../framework/input/vocabulary.ts'
import { BaseDlgJig } from '../framework/panels/panelJigs.ts'

/** A loaded picture, as far as placing it takes. */
export interface Picture {
  width: number
  height: number
}

export interface PlacedImage {
  /** From the disk, until the server has it. */
  file?: Blob
  /** Where the server keeps it. */
  path: string
  /**
   * Serves the preview alone: onEnd leaves it out and gives the entity the stored path instead.
   */
  href: string
  /**
   * The loaded picture, handed on from jig to command so that the new entity can draw it at once.
   */
  sourceImg?: Picture
  /** The upper left corner. */
  x: number
  y: number
  /**
   * In units of the drawing, thus after scaling, unlike the pixel size in sourceImg.
   */
  width: number
  height: number
  /** Radians. */
  angle: number
}

/**
 * Stages are compared and counted by these numbers, so they have to follow the order in which the
 * user passes through them.
 */
const CHOOSE = 0
const CENTER = 1
const SIZE = 2

/** Lets the user choose a picture from the disk; nothing when he doesn't. */
export function pickPicture(
  accept = 'image/png,image/jpeg,image/webp,image/gif,image/bmp,image/svg+xml',
): Promise<File | undefined> {
  // Settles by either event of the input: a change gives the file, if it is not too heavy, and a
  // cancel gives undefined.
  return new Promise((resolve) => {
    const input = document.createElement('input')
    input.type = 'file'
    input.accept = accept
    input.onchange = () => resolve(unlessHeavy(input.files?.[0]))
    input.oncancel = () => resolve(undefined)
    input.click()
  })
}

/**
 * Reads the content of SVG files alone; any other file, or none, passes unchanged. A heavy SVG is
 * reported here and then looks to the caller like no choice at all.
 */
async function unlessHeavy(file: File | undefined): Promise<File | undefined> {
  if (file?.type !== 'image/svg+xml' || !isHeavySvg(readSvg(new Uint8Array(await file.arrayBuffer())))) return file
  tell('tips.image.unreadable', undefined, 'warning')
  return undefined
}

export async function loadPicture(address: string): Promise<Picture> {
  const picture = new Image()
  // Has to be set before src, which starts the request. Without it, a picture from another origin
  // would taint a canvas it is drawn on.
  picture.crossOrigin = 'anonymous'
  picture.src = address
  // Waits until the picture can be drawn and its size is known, and rejects when it cannot be
  // decoded.
  await picture.decode()
  return picture
}

/** The corner at which a picture begins that is turned about its middle. */
export function cornerOf(center: Point, { width, height }: Picture, angle: number): Point {
  // Offset from the middle to the upper left corner before turning, with y pointing up. For a size
  // of 80 by 40 it is (-40, 20); a quarter turn makes it (-20, -40), so a middle at (100, 100)
  // gives the corner (80, 60).
  const [dx, dy] = [-width / 2, height / 2]
  const [cos, sin] = [Math.cos(angle), Math.sin(angle)]
  return { x: center.x + dx * cos - dy * sin, y: center.y + dx * sin + dy * cos }
}

/** Places a picture: its middle, then a point that says how large it is and where its right side looks. */
export class PlaceImageJig extends BaseDlgJig<PlacedImage> {
  override data: PlacedImage = { path: '', href: '', x: 0, y: 0, width: 0, height: 0, angle: 0 }
  private picture?: Picture
  /**
   * Fixed when the CENTER stage stops; the SIZE stage measures distance and angle from it.
   */
  private center?: Point
  /**
   * The last point acquired in the current stage, undefined until there is one.
   */
  private pointed?: Point

  override onPrepare(): void {
    this.maxStage = SIZE + 1
    // Values may come directly or under props; props win where both are given.
    const { file, sourceImg, path } = { ...this.attrs, ...this.attrs.props }
    // The sources are tried from the most to the least complete: a loaded picture, an address or
    // file, the panel, and last the file picker of the browser.
    if (sourceImg) this.show({ file, path }, sourceImg)
    else if (path || file) void this.choose({ path, file })
    else if (this.cmd && (this.cmd as unknown as BaseCmd).externalUI?.showModal) this.askPanel()
    else void pickPicture().then((picked) => (picked ? this.choose({ file: picked }) : this.isRunning && this.cancel()))
  }

  private askPanel(): void {
    this.showDlg(this.attrs.cmdName, {}, (type, data) => {
      // A confirmation without a path counts as no choice. It cancels the jig like any other
      // answer, unless a picture is loaded or the jig has already ended.
      if (type === 'confirm' && data?.path) void this.choose(data)
      else if (!this.picture && this.isRunning) this.cancel()
    })
  }

  private async choose(chosen: Partial<PlacedImage>): Promise<void> {
    const { file, path = '' } = chosen
    // A function, so that the address is not worked out when a file is at hand. The drawing's own
    // option comes before the general resource address.
    const stored = () => this.drawing.options.pictureAddress?.(path) ?? getResourceUrl({ path })
    try {
      const picture = await loadPicture(file ? URL.createObjectURL(file) : stored())
      // The user may have ended the jig while the picture was loading.
      if (!this.isRunning) return
      this.show(chosen, picture)
      // The jig has been waiting in CHOOSE, so setting the initial stage in show is not enough to
      // move it on.
      this.resetStage(CENTER)
    } catch (error) {
      console.warn('A picture could not be read', error)
      tell('tips.image.unreadable', undefined, 'warning')
      if (this.isRunning) this.cancel()
    }
  }

  private show(chosen: Partial<PlacedImage>, picture: Picture): void {
    const { width, height } = picture
    this.picture = picture
    // Starts at the pixel size, which is a scale of 1; place replaces it as soon as there is a
    // point.
    this.data = { ...this.data, ...chosen, sourceImg: picture, width, height }
    this.initialStage = CENTER
  }

  override onStartStage(stage: number): void {
    // Forgets the point of the stage before, which must not count as an answer to this one.
    this.pointed = undefined
    this.startPos = stage === SIZE ? this.center : undefined
    this.setUserInputControls({ ReserveMessageOnly: stage === CHOOSE, DrawAcquireInputLine: stage === SIZE })
    if (stage === CHOOSE) this.setMessage(this.text('cmd.image.choose'))
    else if (stage === CENTER) this.setMessage(this.text('cmd.stamp.message.selectFirstPoint'))
    else this.setMessage(this.text('cmd.stamp.message.setScaleAndAngle'))
  }

  override onUpdate(stage: number): void {
    if (stage === CHOOSE) return
    const point = this.acquirePoint(this.startPos)?.point
    if (!point || !this.picture) return
    // Kept even when it coincides with the middle; canMoveToNextStage refuses it then, while the
    // preview stays as it was.
    this.pointed = point
    if (stage === CENTER) this.place(point)
    else if (this.center && distance(this.center, point) > 0) this.turnTo(this.center, point)
  }

  private place(center: Point, scale = 1, angle = this.view.coordinate.currentAngle): void {
    const { picture } = this
    if (!picture) return
    // Scales from the pixel size of the picture and not from the last result, so repeated pointer
    // moves don't add up.
    const size = { width: picture.width * scale, height: picture.height * scale }
    this.data = { ...this.data, ...size, ...cornerOf(center, size, angle), angle }
    const { x, y, width, height, href } = this.data
    const shown = this.setPreviewEntity('picture', {
      typeName: ObjectNameEnum.OleImage,
      ...{ x, y, width, height, angle, href },
    }) as DbImage | undefined
    // Further moves end here, because the preview entity already holds the picture. The first time
    // it is set by hand and the view is told to draw the entity again.
    if (!shown || shown.sourceImg === picture) return
    shown.sourceImg = picture
    this.view.onUpdateEntity(shown)
  }

  /** The point stands in the middle of the right side. */
  private turnTo(center: Point, point: Point): void {
    // A picture 40 wide has a half width of 20, so a point 40 away from the middle gives a scale
    // of 2. The direction to the point becomes the angle.
    const half = (this.picture?.width ?? 1) / 2
    this.place(center, distance(center, point) / half, Math.atan2(point.y - center.y, point.x - center.x))
  }

  override canMoveToNextStage(stage: number, _source: StepSource): boolean {
    if (stage === CHOOSE) return this.picture !== undefined
    // A point on the middle itself would give a size of zero and no direction.
    return this.pointed !== undefined && (stage === CENTER || distance(this.center as Point, this.pointed) > 0)
  }

  override onStopStage(stage: number): void {
    // The data passed on at the end of SIZE is what the last call of place left behind.
    if (stage === CENTER) this.center = this.pointed
    else if (stage === SIZE) this.end(this.data)
  }

  /** Keeps the pixels of the picture as units of the drawing. */
  override onEnterEmpty(source: StepSource = 'enter'): void {
    if (this.currentStage !== SIZE || !this.center) super.onEnterEmpty(source)
    else {
      // Without scale and angle, place falls back to one unit per pixel and the current angle of
      // the view.
      this.place(this.center)
      this.end(this.data)
    }
  }
}

/** Stores the picture and places it. */
export abstract class PlaceImageCmd extends BaseCmd<PlacedImage> {
  /**
   * The concrete commands below differ in this name alone.
   */
  abstract readonly commitName: string
  override clearPreviewWhenEnded = true

  override initJig(attrs: this['attrs']) {
    return new PlaceImageJig(attrs)
  }

  override async onEnd(data?: PlacedImage): Promise<void> {
    // Nothing was placed, or the picture has no extent.
    if (!data?.width || !data.height) return
    const { drawing } = this
    const { file, sourceImg, path, href: _href, x, y, width, height, angle } = data
    const { dialogs } = this.editor
    const waiting = WsdDlgKeyEnum.UPLOAD_IMAGE_LOADING
    if (file) dialogs?.showPanel(waiting)
    try {
      // The upload is awaited before anything is committed, so a failed one leaves no image behind
      // in the drawing.
      const stored = file && (await ApiService.instance.uploadOleImage({ drawingId: drawing.id as string, file }))
      // Registers the stored picture with the drawing before an entity refers to its path.
      if (stored) drawing.addImage(stored.path, { href: stored.path, md5: stored.md5 })
      const href = stored?.path ?? path
      void commitChanges(this, this.commitName, [], (transaction) => {
        const { parent_id, layerId } = newEntityAttrs(drawing) as { parent_id?: string; layerId?: string }
        const attrs = { parent_id, layerId, href, x, y, width, height, angle }
        const image = drawing.createNormalEntity<DbImage>(ObjectNameEnum.OleImage, attrs)
        // Set on the model before it enters the transaction, which is why the entity is made here
        // and not from bare attributes.
        image.sourceImg = sourceImg
        transaction.newEntityByDbModel(image)
      })
    } catch (error) {
      // A UserError brings its own message; any other error is shown as a general one.
      const { messageId, values } = error instanceof UserError ? error : new UserError('tips.image.notStored')
      console.warn('A picture could not be stored', error)
      tell(messageId, values, 'error')
    } finally {
      // Runs after success and failure alike, so the waiting panel does not stay open.
      if (file) dialogs?.closePanel?.(waiting)
    }
  }
}

export class ImageCmd extends PlaceImageCmd {
  readonly commitName = 'ImageCmd'
}
export class InsertOfficialStampCmd extends PlaceImageCmd {
  readonly commitName = 'InsertOfficialStampCmd'
}
export class InsertSignatureCmd extends PlaceImageCmd {
  readonly commitName = 'InsertSignatureCmd'
}
