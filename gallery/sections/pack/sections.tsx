/*
 * Shows collapsible sections, file pickers and letter indexes, with one component holding the
 * state of all three groups. Each control is given its part of that state, or just its options,
 * and reports back through a callback that calls `setState`. Since Preact merges partial state,
 * each callback sets its own field and leaves the other two alone.
 */
import { Collapsible, type CollapsibleProps } from '@kestavo/kestavotorvik-vdom/UNSAFE_Collapsible';
import { FilePicker, type FilePickerProps } from '@kestavo/kestavotorvik-vdom/UNSAFE_FilePicker';
import { Indexer, type SectionKey } from '@kestavo/kestavotorvik-vdom/UNSAFE_Indexer';
import { Component, type ComponentChildren } from 'preact';
import 'zqs/zqbindings';
import { customElement, Root } from 'zqs/zqvcomponent';

declare global {
  interface TorvikComponents {
    'gallery-pack-sections': { props: object };
  }
}

/**
 * `name` is the caption and the key, and it is also what `expanded` stores, so two sections with
 * the same name would open together.
 */
const COLLAPSIBLES: (CollapsibleProps & { name: string })[] = [
  { name: 'basic' },
  { name: 'icon at the end, with a line', iconPosition: 'end', variant: 'horizontal-rule' },
  { name: 'disabled', isDisabled: true },
];

/**
 * The names are captions and keys here. The last entry brings its own button, which is passed on
 * as `children` with the other props.
 */
const PICKERS: (FilePickerProps & { name: string })[] = [
  { name: 'any files' },
  { name: 'one picture', accept: ['image/*'], selectionMode: 'single' },
  { name: 'disabled', isDisabled: true },
  { name: 'with a trigger', children: <button type="button">Add a report</button> },
];

/**
 * Spreading the string gives 26 single letters, each wrapped as an object with a `key`.
 */
const LETTERS = [...'ABCDEFGHIJKLMNOPQRSTUVWXYZ'].map((key) => ({ key }));
/**
 * Heights in pixels, for the same 26 letters: 680 leaves about 26 for each, 100 fewer than 4. They
 * double as keys, so they must differ.
 */
const HEIGHTS = [680, 400, 240, 100, 30];

function Figure({ name, children }: { name: string; children: ComponentChildren }) {
  return (
    <figure>
      <figcaption>{name}</figcaption>
      {children}
    </figure>
  );
}

/**
 * `expanded` lists the names of open sections, `letter` is shared by all the indexes, and `news`
 * holds the latest result from whichever picker was used last.
 */
interface State {
  expanded: string[];
  letter: SectionKey;
  news: string;
}

/** @zqmetadata translationBundles ["@kestavo/kestavotorvik-vdom"] */
@customElement('gallery-pack-sections')
export class PackSections extends Component<object, State> {
  override state: State = { expanded: ['basic'], letter: 'A', news: '' };

  override render(_: object, { expanded, letter, news }: State) {
    // Makes a new array instead of changing the old one. Sections are independent: opening a
    // second one gives both names, and closing 'basic' leaves the other.
    const toggle = (name: string, isExpanded: boolean) =>
      this.setState({
        expanded: isExpanded ? [...expanded, name] : expanded.filter((other) => other !== name),
      });
    // Accepted files are shown as names joined by commas, such as 'a.png,b.png', and a rejection
    // as the summary of its first message. Choosing a letter in one index moves all five.
    return (
      <Root>
        <h2>Sections that can be put away</h2>
        <div class="states">
          {COLLAPSIBLES.map(({ name, ...props }) => (
            <Figure key={name} name={name}>
              <div style={{ width: '100%' }}>
                <Collapsible
                  {...props}
                  header="Hydraulics"
                  isExpanded={expanded.includes(name)}
                  onToggle={({ value }) => toggle(name, value)}
                >
                  <p>The pressure in the second circuit has risen since the last service.</p>
                  <button type="button">Call the service</button>
                </Collapsible>
              </div>
            </Figure>
          ))}
        </div>
        <h2>Files</h2>
        <div class="states">
          {PICKERS.map(({ name, ...props }) => (
            <Figure key={name} name={name}>
              <FilePicker
                {...props}
                onCommit={({ files }) => this.setState({ news: [...files].map((file) => file.name).join() })}
                onReject={({ messages }) => this.setState({ news: messages[0].summary })}
              />
            </Figure>
          ))}
        </div>
        <p>{news}</p>
        <h2>Letters along a list</h2>
        <div class="gallery-row" style={{ alignItems: 'start' }}>
          {HEIGHTS.map((height) => (
            <div key={height} style={{ height }}>
              <Indexer
                sections={LETTERS}
                value={letter}
                accessibleLabel="Names"
                onCommit={({ value }) => this.setState({ letter: value })}
              />
            </div>
          ))}
        </div>
      </Root>
    );
  }
}

export const view = '<gallery-pack-sections></gallery-pack-sections>';

export default class Sections {}
