import { tell } from '#common/program/notify.ts'

/** Pages without a secure connection have no clipboard of their own. */
function copyByField(text: string): void {
  const field = document.createElement('textarea')
  field.value = text
  field.style.position = 'fixed'
  field.style.opacity = '0'
  document.body.append(field)
  field.select()
  const isCopied = document.execCommand('copy')
  field.remove()
  if (!isCopied) throw new Error('The browser refused')
}

export async function copyToClipboard(text: string, callback?: () => void): Promise<void> {
  try {
    if (navigator.clipboard) await navigator.clipboard.writeText(text)
    else copyByField(text)
    tell('ahp.copied', {}, 'success')
    callback?.()
  } catch (error) {
    console.error('无法复制内容: ', error)
    tell('ahp.notCopied', {}, 'error')
  }
}
