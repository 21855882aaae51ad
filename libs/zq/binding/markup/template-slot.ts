import ko, { type BindingContext } from 'knockout';
import { Config } from 'zqs/zqconfig';
import { Context } from 'zqs/zqcontext';
import { getSlottedInto } from 'zqs/zqcustomelement-utils';
import { followUntilCleaned } from '../observables/following';
import { BindingProviderImpl, createRowContext } from '../provider/zqbindingprovider';
import type { TemplateEngine } from '../templates/observable-template-engine';
import {
  getAliasExpression,
  removeContent,
  replaceWithVirtualElement,
  takeTemplate,
  toBindingExpression,
} from './binding-elements';
import { stampTemplate } from './stamping';

declare global {
  interface TorvikBindingElements {
    /**
     * In the view of a composite: renders the template that the page puts into a slot of the composite, or else the
     * `template` that it holds itself.
     */
    'zq-bind-template-slot': {
      props: {
        /** The slot. */
        name?: string;
        /** An expression that gives what the template reads as `$current`. */
        data?: unknown;
        /** Another name for `$current`. The attribute `data-zq-as` of the template goes before it. */
        as?: string;
      };
    };
  }
}

/**
 * `zq-bind-template-slot` renders, in the view of a composite, the template that the page gave the composite for a
 * slot. Where there is none it renders the template that it holds itself.
 */
BindingProviderImpl.addPreprocessor('zq-bind-template-slot', (element) => {
  const [name, data, as] = ['name', 'data', 'as'].map((attribute) => element.getAttribute(attribute));
  const members = [
    `name:${toBindingExpression(name ?? '')}`,
    `data:${data === null ? 'undefined' : toBindingExpression(data)}`,
    `as:${as === null ? 'undefined' : getAliasExpression(as)}`,
  ];
  return replaceWithVirtualElement(element, `_zqBindTemplateSlot_:{${members}}`);
});

function findSlottedTemplate(context: BindingContext, name: string): HTMLTemplateElement | undefined {
  const children: Element[] = [...(context.__zq_nodestorage?.children ?? [])];
  return children.find((child) => child instanceof HTMLTemplateElement && child.slot === name) as
    | HTMLTemplateElement
    | undefined;
}

async function loadEngine(composite: Element): Promise<TemplateEngine> {
  const resolve = Context.getContext(composite)
    .getBusyContext()
    .addBusyState({ description: 'Loading the engine of a slotted template' });
  try {
    return (await Config.__getTemplateEngine({ customElement: composite })) as TemplateEngine;
  } finally {
    resolve();
  }
}

/**
 * Renders anew whenever the data changes. What was there goes first, since the children of the composite may stand in
 * it, and are to show in what comes.
 */
function followData(
  position: Node,
  getData: () => unknown,
  render: (data: unknown) => Node[],
  release = () => {},
): void {
  followUntilCleaned(position, () => {
    const data = getData();
    ko.ignoreDependencies(() => {
      release();
      removeContent(position);
      ko.virtualElements.setDomNodeChildren(position, render(data));
    });
  });
}

/** Renders with the engine that serves the place where the page wrote the template. */
async function followSlotted(
  position: Node,
  template: HTMLTemplateElement,
  getData: () => unknown,
  alias: string | undefined,
): Promise<void> {
  let isCleaned = false;
  let release = () => {};
  ko.utils.domNodeDisposal.addDisposeCallback(position, () => {
    isCleaned = true;
    release();
  });
  const composite = getSlottedInto(template) as Element;
  const engine = await loadEngine(composite);
  if (isCleaned) return;
  let nodes: Node[] = [];
  release = () => {
    // Cleaning one may move others to safety.
    for (const node of nodes) if (node.parentNode === position.parentNode) engine.clean(node);
  };
  const render = (data: unknown) => {
    nodes = engine.execute(composite, template, data, alias, composite);
    return nodes;
  };
  followData(position, getData, render, release);
}

ko.virtualElements.allowedBindings._zqBindTemplateSlot_ = true;
ko.bindingHandlers._zqBindTemplateSlot_ = {
  init(position: Node, valueAccessor, _allBindings, _viewModel, context) {
    const ownTemplate = takeTemplate(position);
    const { name, as } = valueAccessor();
    const getData = () => ko.unwrap(valueAccessor().data);
    const slotted = findSlottedTemplate(context, ko.unwrap(name));
    if (slotted) {
      followSlotted(position, slotted, getData, as);
    } else if (ownTemplate) {
      const alias = ownTemplate.getAttribute('data-zq-as') ?? as ?? '$current';
      followData(position, getData, (data) => {
        const rowContext = createRowContext(context, { $current: data, [alias]: data });
        return stampTemplate(ownTemplate, rowContext, position.parentElement);
      });
    }
    return { controlsDescendantBindings: true };
  },
};
