import type { CommentItem } from '#common/protocol/comments.ts'
import { ApiService } from '#database/api/apiService.ts'
import { voiceFileName } from './voice.ts'

/** A voice or a picture that is part of what is being written. */
export interface Attachment {
  kind: 'voice' | 'image'
  blob: Blob
  /** Of the blob, for this page. */
  address: string
  name: string
  /** Seconds. */
  duration?: number
  /** Where the server keeps it, once it does. */
  path?: string
}

/** Stores it first, since the comment names where it is kept. One that is stored already isn't sent again. */
export async function store(file: Attachment): Promise<Attachment> {
  if (file.path) return file
  const named = new File([file.blob], file.kind === 'voice' ? voiceFileName(file.blob) : file.name, {
    type: file.blob.type,
  })
  return { ...file, path: await ApiService.instance.uploadImageToMinIO({ file: named }) }
}

export const itemOfFile = ({ kind, path = '', name, duration = 0 }: Attachment): CommentItem =>
  kind === 'voice' ? { type: 'voice', url: path, duration } : { type: 'image', path, name }
