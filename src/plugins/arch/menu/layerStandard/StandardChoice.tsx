/*
 * Reads layer standards once when it appears and offers them as radio buttons in groups. The
 * choice itself belongs to the parent, which gets the id through onChoose and hands it back as
 * chosen.
 */
import { Button, Radio, Spin } from 'antd'
import { useEffect, useState } from 'react'
import type { LayerStandard } from '#common/protocol/standards.ts'
import { groupByType } from '#database/layers/standards.ts'
import { useText } from '#ui/kit/context.ts'
import './layerStandard.css'

interface Props {
  load(): Promise<readonly LayerStandard[]>
  chosen?: string
  onChoose(id: string): void
}

/** Layer standards by who may use them. */
export function StandardChoice({ load, chosen, onChoose }: Props) {
  const text = useText()
  const [standards, setStandards] = useState<readonly LayerStandard[]>()
  const [isFailed, setIsFailed] = useState(false)
  // Serves the first reading and the retry button alike. The failure is cleared first, so that a
  // retry replaces the alert with the spinner.
  const read = async () => {
    setIsFailed(false)
    try {
      setStandards(await load())
    } catch (error) {
      // Caught here because both callers drop the promise, and nobody else would see the
      // rejection.
      console.warn('The layer standards could not be read', error)
      setIsFailed(true)
    }
  }
  // biome-ignore lint/correctness/useExhaustiveDependencies: what it begins with
  useEffect(() => void read(), [])

  if (isFailed)
    return (
      <p role="alert">
        {text('arch.layerStandard.failed')}{' '}
        <Button size="small" onClick={() => void read()}>
          {text('noun.retry')}
        </Button>
      </p>
    )
  // Until the first list arrives, standards is undefined, which spins over an empty group. Groups
  // without a standard are left out, legend included.
  return (
    <Spin spinning={!standards} delay={200}>
      <Radio.Group className="layer-standards" value={chosen} onChange={({ target }) => onChoose(target.value)}>
        {groupByType(standards ?? [], false)
          .filter(({ layers }) => layers.length)
          .map(({ type, label, layers }) => (
            <fieldset key={type}>
              <legend>{label}</legend>
              {layers.map((standard) => (
                <Radio key={standard.id} value={standard.id}>
                  {standard.label}
                </Radio>
              ))}
            </fieldset>
          ))}
      </Radio.Group>
    </Spin>
  )
}
