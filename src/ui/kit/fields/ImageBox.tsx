import { Image } from 'antd'
import { useState } from 'react'
import { Icon } from './Icon.tsx'
import './imageBox.css'

interface Props {
  /** Of the place that it stands in, in pixels; without a width it fills its place. */
  width?: number
  height?: number
  bgColor?: string
  imgSrc?: string
}

/** Between the box and its place, on both sides together. */
const EDGE = 10
const ZOOM_STEP = 0.2

/** A picture in a box. A click shows it as large as it is. */
export function ImageBox({ width, height, bgColor, imgSrc }: Props) {
  /** The address that led to no picture. */
  const [failed, setFailed] = useState<string>()
  const size = width === undefined ? undefined : { width: width - EDGE, height: (height ?? width) - EDGE }
  return (
    <div className="image-box" style={{ ...size, background: bgColor }}>
      {imgSrc && imgSrc === failed && <Icon name="image" size={24} />}
      {imgSrc && imgSrc !== failed && (
        <Image src={imgSrc} alt="" preview={{ scaleStep: ZOOM_STEP, cover: false }} onError={() => setFailed(imgSrc)} />
      )}
    </div>
  )
}
