import ko from 'knockout';
import { describe, expect, it, vi } from 'vitest';
import { BindingProviderImpl } from 'zqs/zqbindingprovider';
import { Logger } from 'zqs/zqlogger';
import { takeOverParsing } from '../expressions/bindings-text';
import { CustomBindingProvider } from '../provider/binding-provider';
import { describeWithBothEvaluators } from './evaluators';

const START = document.createComment('ko text: 1');

function createContext(viewModel: object): ko.BindingContext {
  const element = document.createElement('div');
  ko.applyBindings(viewModel, element);
  return ko.contextFor(element);
}

describeWithBothEvaluators('expressions', () => {
  const viewModel = { item: 'model', $current: 'model', total: 2 };
  const page = createContext(viewModel);
  const component = document.createElement('div');
  const template = BindingProviderImpl.extendBindingContext(page, { id: 7 }, 'item', 'row', component);
  const detached = BindingProviderImpl.extendBindingContext(null, { id: 7 });

  it.each([
    ['item + total', page, 'model2'],
    ['$current', page, 'model'],
    ['$data.item', page, 'model'],
    ['item.id + row.id + $current.id + total', template, 23],
    ['[$parent, $root, $parents]', template, [undefined, undefined, undefined]],
    ['$data.item', detached, undefined],
  ])('evaluate %s by the rules of their context', (expression, context, value) => {
    const evaluate = BindingProviderImpl.createEvaluator(expression, context);
    expect(evaluate(context)).toEqual(value);
  });

  it('are compiled once for all templates of a component', () => {
    const sibling = BindingProviderImpl.extendBindingContext(page, {}, null, null, component);
    const evaluator = BindingProviderImpl.createEvaluator('total', template);
    expect(BindingProviderImpl.createEvaluator('total', sibling)).toBe(evaluator);
    expect(BindingProviderImpl.createEvaluator('total')).not.toBe(evaluator);
  });

  it('are named when they make no sense', () => {
    expect(() => BindingProviderImpl.createEvaluator('total +', page)).toThrow(/. in expression "total \+"$/);
  });

  it('see the same in bindings texts', () => {
    const element = document.createElement('div');
    element.innerHTML = '<b data-bind="text: item.id + total, attr: {title: $element.tagName}"></b>';
    ko.applyBindingsToDescendants(template, element);
    expect(element.querySelector('b')).toMatchObject({ textContent: '9', title: 'B' });
  });
});

describe('the binding provider', () => {
  it('asks nobody about the bindings of texts, and gives what its post-processors make of an answer', () => {
    const wrapped = { nodeHasBindings: vi.fn(() => false) };
    const provider = new CustomBindingProvider(wrapped);
    const handler = vi.fn(() => true);
    provider.addPostprocessor({ nodeHasBindings: handler });
    expect(provider.nodeHasBindings(document.createTextNode('text'))).toBe(false);
    expect(wrapped.nodeHasBindings).not.toHaveBeenCalled();
    expect(provider.nodeHasBindings(START)).toBe(true);
    expect(handler).toHaveBeenCalledExactlyOnceWith(START, false, wrapped);
  });

  it.each([
    ['ko text: name ', 'text: name '],
    [' ko\n text: name', 'text: name'],
    [' ko ', null],
    ['kolibri: blue', null],
  ])('reads the bindings text of the comment "%s"', (comment, text) => {
    expect(BindingProviderImpl.getBindingsString(document.createComment(comment), {})).toBe(text);
  });

  it('preprocesses what a preprocessor made, except the node that it was given', () => {
    const inner = vi.fn(() => undefined);
    const outer = vi.fn((element: Element) => {
      const start = document.createComment('ko if: true');
      const end = document.createComment('/ko');
      const nodes = [start, element, end, document.createElement('test-inner')];
      element.replaceWith(...nodes);
      return nodes;
    });
    BindingProviderImpl.addPreprocessor('test-outer', outer);
    BindingProviderImpl.addPreprocessor('test-inner', inner);
    document.body.innerHTML = '<test-outer></test-outer>';
    const nodes = BindingProviderImpl.preprocessNode(document.body.firstChild as Node);
    expect(nodes).toHaveLength(4);
    expect(outer).toHaveBeenCalledOnce();
    expect(inner).toHaveBeenCalledExactlyOnceWith(nodes?.[3]);
  });

  it('tells when nobody in the chain of providers parses bindings', () => {
    const error = vi.fn();
    Logger.option('writer', { error });
    takeOverParsing({ getWrapped: () => ({}) });
    expect(error).toHaveBeenCalledExactlyOnceWith(
      'Unable to patch ko expression evaluation implementation. If you have a custom binding provider, make sure ' +
        'it implements the getWrapped() method that returns the default binding provider instance.',
    );
  });
});

describe('templates of library components', () => {
  const loader = ko.components.loaders[0];
  const load = (config: unknown) =>
    new Promise<Node[] | null>((resolve) => loader.loadTemplate?.('test', config, resolve));

  it('come from markup and from elements', async () => {
    document.body.innerHTML = '<template id="view"><b></b></template>';
    expect(await load('<i></i><u></u>')).toMatchObject([{ localName: 'i' }, { localName: 'u' }]);
    expect(await load({ element: 'view' })).toMatchObject([{ firstChild: { localName: 'b' } }]);
    expect(await load([])).toBeNull();
  });

  it('fail where there is none', async () => {
    await expect(load({ element: 'absent' })).rejects.toThrow('Cannot find element with ID absent');
    await expect(load({ element: 5 })).rejects.toThrow('Unknown element type: 5');
  });
});
