/*
 * Copies plain text and tells the user whether it worked; a refused copy is logged, not thrown,
 * and skips the callback.
 */
import { copyText } from '#common/page/clipboard.ts'
import { tell } from '#common/program/notify.ts'

export async function copyToClipboard(text: string, callback?: () => void): Promise<void> {
  try {
    await copyText({ 'text/plain': text })
    tell('ahp.copied', {}, 'success')
    callback?.()
  } catch (error) {
    console.error('无法复制内容: ', error)
    tell('ahp.notCopied', {}, 'error')
  }
}
