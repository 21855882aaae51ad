/*
 * Checks what surrounding state reaches elements nested in one another: environment, contexts,
 * translations and the host for floating layers. A `Probe` inside the elements notes what it sees
 * at each render in the shared list `seen`, which is emptied before each test, so the index of an
 * entry tells which render it came from. `test-provider` nests a `test-probe`, and `deepen`
 * changes a context between the two. Comparing environments by identity shows whether one was
 * shared or built again.
 */
import { EnvironmentContext } from '@kestavo/kestavotorvik-vdom/UNSAFE_Environment';
import { LayerContext } from '@kestavo/kestavotorvik-vdom/UNSAFE_Layer';
import { Component, type ComponentChildren, createContext, h, render } from 'preact';
import { useContext } from 'preact/hooks';
import { beforeEach, expect, it } from 'vitest';
import { services } from 'zqs/zqservices';
import { customElement, Root } from 'zqs/zqvcomponent';
import { whenReady } from '../../test/page';
import { show } from './fixtures';

const DepthContext = createContext(0);
/** What the probes saw at each render. */
const seen: { environment: object; depth: number; host: Element }[] = [];

function Probe() {
  const environment = useContext(EnvironmentContext);
  seen.push({
    environment,
    depth: useContext(DepthContext),
    host: useContext(LayerContext).getHost(),
  });
  return <>{`${environment.colorScheme} ${environment.scale}`}</>;
}

customElement('test-probe')(
  class extends Component {
    static _metadata = {};
    /**
     * Contexts named here are passed on to the component inside the element, which otherwise
     * renders as a tree of its own.
     */
    static _consumedContexts = [DepthContext];
    /**
     * The provider has texts under `shared` too, and those must win when the probe is nested in
     * it.
     */
    static _translationBundleMap = { inner: { hello: () => 'inner' }, shared: { hello: () => 'never seen' } };
    override render() {
      return (
        <Root>
          <Probe />
        </Root>
      );
    }
  },
);

/** Provides a context to children that don't render again with it. */
class Deepening extends Component<{ children: ComponentChildren }, { depth?: number }> {
  /**
   * Hands the state setter to the tests, so they can change the context without rendering the
   * provider element again.
   */
  override componentDidMount(): void {
    deepen = (depth) => this.setState({ depth });
  }
  /**
   * A change of depth keeps the same `children` object, so Preact skips them and only consumers of
   * the context hear of it.
   */
  override render({ children }: { children: ComponentChildren }, { depth = 1 }: { depth?: number }) {
    return <DepthContext.Provider value={depth}>{children}</DepthContext.Provider>;
  }
}
let deepen: (depth: number) => void;

customElement('test-provider')(
  class extends Component<{ scheme?: string }> {
    static _metadata = { properties: { scheme: { type: 'string' } } };
    static _translationBundleMap = {
      // Loads for 'en' alone and rejects with the locale as its message, so asking for another one
      // shows up as a failure.
      shared: (locale?: string) =>
        locale === 'en' ? Promise.resolve({ hello: () => 'shared' }) : Promise.reject(new Error(locale)),
    };
    override render({ scheme }: { scheme?: string }) {
      return (
        <Root>
          <Probe />
          <Deepening>{h('test-probe', { __zq_private_color_scheme: scheme } as object)}</Deepening>
        </Root>
      );
    }
  },
);

beforeEach(() => {
  seen.length = 0;
});

it('gives a single element an environment of its own, and keeps it until something in it changes', async () => {
  const probe = show('<test-probe></test-probe>');
  Object.assign(probe, { __zq_private_scale: 'lg' });
  await whenReady();
  expect(seen[0].environment).toMatchObject({ scale: 'lg', user: { locale: 'en' } });
  expect(Object.keys((seen[0].environment as { translations: object }).translations)).toContain('inner');

  Object.assign(probe, { __zq_private_scale: 'sm' });
  await whenReady();
  // The parent tree's part is played by hand: the map is what a nested element would be given.
  Object.assign(probe, { __zq_private_contexts: new Map([[DepthContext, 4]]) });
  await whenReady();
  expect(seen.map(({ depth }) => depth)).toEqual([0, 0, 4]);
  // Only a context changed between these two renders, so the environment object must stay the
  // same. The change of scale before it may make a new one.
  expect(seen[2].environment).toBe(seen[1].environment);
  expect(probe.textContent).toBe('undefined sm');
});

it.each([
  ['rtl', { locale: 'en', direction: 'rtl' }],
  ['ltr', { locale: 'en' }],
])('tells in a page that reads %s: %o', async (dir, user) => {
  // Stays on the document after the test, so each row sets it anew. The comparison ignores
  // undefined members, so 'ltr' passes whether direction is absent or undefined.
  document.documentElement.dir = dir;
  show('<test-probe></test-probe>');
  await whenReady();
  expect((seen[0].environment as { user: object }).user).toEqual(user);
});

it('gives an element its own environment also in a tree that provides none', async () => {
  const host = show('<section></section>');
  // Rendered by Preact directly, with no custom element around it to hand an environment down.
  render(h('test-probe', {}), host);
  await whenReady();
  expect(seen[0].environment).toMatchObject({ user: { locale: 'en' } });
});

it('shares environment and consumed contexts with nested elements, which add the texts they need', async () => {
  show('<test-provider></test-provider>');
  await whenReady();
  // The outer probe renders first, then the nested one, so the first two entries are in that
  // order.
  const [outer, inner] = seen;
  expect(inner.environment).toBe(outer.environment);
  expect(inner.depth).toBe(1);
  const { translations } = outer.environment as { translations: Record<string, { hello(): string }> };
  // Read from the outer environment, although the `inner` texts belong to the nested element: it
  // adds its bundle to the shared object and leaves the `shared` one as it was.
  expect([translations.inner.hello(), translations.shared.hello()]).toEqual(['inner', 'shared']);

  deepen(2);
  await whenReady();
  expect(seen.at(-1)?.depth).toBe(2);
});

it('lays the colour scheme of a nested element over the shared environment, once', async () => {
  const provider = show('<test-provider scheme="dark"></test-provider>');
  await whenReady();
  // The scheme is laid over the nested element alone, and the scale remains undefined.
  expect(provider.querySelector('test-probe')?.textContent).toBe('dark undefined');
  const { environment } = seen.at(-1) as { environment: object };
  deepen(3);
  await whenReady();
  expect(seen.at(-1)).toMatchObject({ depth: 3 });
  // The new depth makes the nested probe render again, but the environment with the dark scheme
  // must be reused, not laid over once more.
  expect(seen.at(-1)?.environment).toBe(environment);
});

it('keeps nested elements by their keys when they change places', async () => {
  class Rows extends Component<{ order?: string[] }> {
    static _metadata = { properties: { order: { type: 'Array<string>' } } };
    override render({ order = ['a', 'b'] }) {
      return <Root>{order.map((key) => h('test-probe', { key, id: key } as object))}</Root>;
    }
  }
  customElement('test-rows')(Rows);
  const rows = show('<test-rows></test-rows>');
  await whenReady();
  // Picks out the two elements before the swap, because `children` is live and would show the new
  // order afterwards.
  const [first, second] = rows.children;
  Object.assign(rows, { order: ['b', 'a'] });
  await whenReady();
  expect([...rows.children]).toEqual([second, first]);
});

it('asks the popup service for the host of floating content, and takes the body without it', async () => {
  const { popups } = services;
  // The services object is shared by the whole page, so the original is put back in `finally`,
  // even when an expectation fails.
  delete services.popups;
  try {
    const probe = show('<test-probe></test-probe>');
    await whenReady();
    expect(seen[0].host).toBe(document.body);
    services.popups = {
      getLayerHost: (element: HTMLElement) => element,
    } as unknown as typeof services.popups;
    // Swapping the service makes nothing render by itself. The new scale does, and this second
    // render asks for the host again.
    Object.assign(probe, { __zq_private_scale: 'xl' });
    await whenReady();
    expect(seen[1].host).toBe(probe);
  } finally {
    services.popups = popups;
  }
});
