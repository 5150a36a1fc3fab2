import { Spin } from 'antd'
import { useEffect } from 'react'
import { useText } from '../../kit/context.ts'
import type { DialogContentProps } from '../../kit/dialogs/DialogHost.tsx'
import '../libraries.css'

/** While the server takes a picture. What is over soon is never seen. */
export default function ImageLoading({ dialog }: DialogContentProps) {
  const text = useText()
  useEffect(() => dialog.emit('showed'), [dialog])
  return (
    <div className="image-loading" role="status">
      <Spin size="small" />
      {text('noun.imageLoading')}
    </div>
  )
}
