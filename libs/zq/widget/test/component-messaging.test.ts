/*
 * Tests how messaging for a value component sorts its artifacts, such as messages, hints and
 * title, among display strategies. A plain class plays the component and offers just the members
 * that messaging calls, with mocks where calls are counted. Recording strategies take the place of
 * the inline and note window ones before each test, and the registry is put back afterwards. A
 * test activates messaging on the field, changes options or content, and then asks the field's
 * strategies what they hold or which calls they got.
 */
import { afterEach, beforeEach, describe, expect, it, vi } from 'vitest';
import {
  ComponentMessaging,
  ComponentValidity,
  type DisplayOptions,
  MessagingStrategy,
} from 'zqs/zqcomponentcore';
import $ from 'zqs/zqjquery';
import { Message } from 'zqs/zqmessaging';

const { NONE, NOTEWINDOW, INLINE, PLACEHOLDER } = ComponentMessaging._STRATEGY_TYPE;
const { ComponentMessage } = Message;

/** A value-editing component as far as messaging knows it. */
class TextField {
  root = $('<div><input></div>');
  input = this.root.find('input');
  /**
   * Set to "compact", it overrides the display options in favour of the note window.
   */
  assistance = 'displayOptions';
  labelEdge?: string;
  /**
   * Once true, the placeholder belongs to the application, and the converter hint has to go to the
   * next kind in its list.
   */
  _customPlaceholderSet = false;
  options: { displayOptions?: DisplayOptions; placeholder?: string } = {};
  /**
   * Stores the options but ignores the second argument. The mock still records it, so a test can
   * check the context.
   */
  option = vi.fn((options: object) => void Object.assign(this.options, options));
  /**
   * A mock, because the hints should be fetched late and only once, which tests check by its
   * calls.
   */
  _getValidatorHintsMC = vi.fn(() => ({ validatorHint: ['at least 3 letters'] }));
  _initAsyncValidatorMessagingHint = vi.fn();
  messaging: ComponentMessaging;

  constructor(displayOptions?: DisplayOptions, assistance = 'displayOptions') {
    this.options.displayOptions = displayOptions;
    this.assistance = assistance;
    this.messaging = new ComponentMessaging(this);
  }

  _getResolvedUserAssistance() {
    return this.assistance;
  }

  _ResolveLabelEdgeStrategyType() {
    return this.labelEdge;
  }

  widget() {
    return this.root;
  }

  /**
   * Returns the field, so that a test can create and activate it in one expression.
   */
  activate(content = {}) {
    this.messaging.activate(this.input, this.input, content);
    return this;
  }

  report(...messages: Message[]) {
    this.messaging.update({ validityState: new ComponentValidity(true, messages) });
  }

  /**
   * Gives undefined for a kind that is not in use, whatever the cast says. Several tests rely on
   * that.
   */
  strategy(type: string) {
    return this.messaging._strategies.get(type) as MessagingStrategy;
  }
}

/** Stands in for the strategies of higher layers. */
class Recorder extends MessagingStrategy {
  /**
   * Each instance gets mocks of its own, so calls can be told apart by strategy. Getters such as
   * `GetTitle` are inherited and read real content.
   */
  override update = vi.fn();
  override deactivate = vi.fn();
  override releaseResources = vi.fn();
}

/**
 * A copy, taken before the first test replaces any entry. A mere reference would be emptied along
 * with the registry.
 */
const registered = new Map(ComponentMessaging._strategyClasses);

beforeEach(() => {
  ComponentMessaging.registerMessagingStrategy(NOTEWINDOW, Recorder);
  ComponentMessaging.registerMessagingStrategy(INLINE, Recorder);
});

afterEach(() => {
  // Clearing first also removes kinds that were not registered at the start, which setting the old
  // entries again would leave behind.
  ComponentMessaging._strategyClasses.clear();
  for (const [type, strategyClass] of registered) {
    ComponentMessaging.registerMessagingStrategy(type, strategyClass);
  }
});

describe('the display options', () => {
  it('give each artifact to the first kind that applies', () => {
    const field = new TextField({
      messages: 'inline',
      converterHint: ['placeholder', 'notewindow'],
      validatorHint: ['hologram', 'notewindow'],
      helpInstruction: 'none',
    }).activate({ converterHint: ['dd.mm.yy'] });
    // Strategies without artifacts are filtered out. For the validator hint, "hologram" is no
    // known kind, so "notewindow", the second choice, gets it.
    const used = [...field.messaging._strategyToArtifacts()].filter(([, artifacts]) => artifacts.length > 0);
    expect(Object.fromEntries(used)).toEqual({
      none: ['helpInstruction', 'labelEdge'],
      [INLINE]: ['messages'],
      [PLACEHOLDER]: ['converterHint'],
      [NOTEWINDOW]: ['validatorHint'],
    });
    // The hint is written as the component's placeholder option, with a context that marks it as
    // set by messaging.
    expect(field.option).toHaveBeenCalledWith(
      { placeholder: 'dd.mm.yy' },
      { _context: { internalMessagingSet: true } },
    );
  });

  it('send the converter hint elsewhere once the application has set a placeholder', () => {
    const field = new TextField({ converterHint: ['placeholder', 'notewindow'] }).activate();
    // The first activation had no converter hint in its content, so no placeholder was written.
    // From here on the placeholder strategy is ruled out, and `option` must stay uncalled
    // throughout.
    field._customPlaceholderSet = true;
    field.activate({ converterHint: ['dd.mm.yy'] });
    expect(field.strategy(PLACEHOLDER)).toBeUndefined();
    expect(field.strategy(NOTEWINDOW).ShowConverterHint()).toBe(true);
    expect(field.option).not.toHaveBeenCalled();
  });

  it('end a strategy that lost its artifacts, but never the one that marks invalid components', () => {
    const field = new TextField({ messages: 'inline', title: 'notewindow' }).activate();
    // Held from before the second activation, since a strategy that has ended can't be looked up
    // any more.
    const [inline, noteWindow] = [field.strategy(INLINE), field.strategy(NOTEWINDOW)];
    field.options.displayOptions = { title: 'notewindow' };
    field.activate();
    expect(inline.deactivate).toHaveBeenCalledOnce();
    expect(field.strategy(INLINE)).toBeUndefined();
    // The very same instance: a strategy that keeps an artifact is not created anew.
    expect(field.strategy(NOTEWINDOW)).toBe(noteWindow);
    expect(field.strategy(NONE)).toBeDefined();
  });

  it('give way to the note window in a compact component', () => {
    const displayOptions = { messages: 'inline', converterHint: 'placeholder' };
    const field = new TextField(displayOptions, 'compact').activate();
    // The record that the application gave is changed in place, and the validator hint, which it
    // didn't mention, is added.
    expect(displayOptions).toMatchObject({
      messages: 'notewindow',
      validatorHint: 'notewindow',
      converterHint: 'notewindow',
    });
    expect([...field.messaging._strategies.keys()].sort()).toEqual([NONE, NOTEWINDOW]);
  });
});

describe('messaging content', () => {
  it('reaches the strategies that it concerns, once messaging is active', () => {
    const field = new TextField({ messages: 'inline', title: 'notewindow' });
    // Not active yet, so no strategy exists to be told. The content is kept, and the note window
    // finds the title after activation.
    field.messaging.update({ title: 'Type a name' });
    field.activate();
    expect(field.strategy(NOTEWINDOW).GetTitle()).toBe('Type a name');
    field.messaging.update({ title: 'Type a town' });
    // Only the second update counts. The inline strategy has no title to show and hears nothing.
    expect(field.strategy(NOTEWINDOW).update).toHaveBeenCalledOnce();
    expect(field.strategy(INLINE).update).not.toHaveBeenCalled();
  });

  it('gets the validator hints when a strategy first needs them', () => {
    const field = new TextField({ validatorHint: 'notewindow' }).activate();
    const strategy = field.strategy(NOTEWINDOW);
    // Activation alone must not fetch the hints; the first `GetValidatorHints` does.
    expect(field._getValidatorHintsMC).not.toHaveBeenCalled();
    expect(strategy.GetValidatorHints()).toEqual(['at least 3 letters']);
    // Replaces the hints already fetched. The strategy then gives both entries without asking the
    // component again, so the count stays at one.
    field.messaging.update({ validatorHint: ['at least 3 letters', 'not taken yet'] });
    expect(strategy.GetValidatorHints()).toHaveLength(2);
    expect(field._getValidatorHintsMC).toHaveBeenCalledOnce();
    expect(field._initAsyncValidatorMessagingHint).toHaveBeenCalledOnce();
  });
});

it('marks a component whose messages make it invalid or warn', () => {
  const field = new TextField().activate();
  // A function, as the marks are read anew after each report. A missing class attribute and an
  // empty one both read as "".
  const marks = () => [field.root.attr('class') ?? '', field.input.attr('aria-invalid')];
  // The worst message decides. Warning and info give "zq-warning" with `aria-invalid` "false";
  // once an error joins the warning, "zq-invalid" takes its place.
  field.report(new Message('Low', '', 'warning'), new Message('Note', '', 'info'));
  expect(marks()).toEqual(['zq-warning', 'false']);
  field.report(new Message('Low', '', 'warning'), new Message('Wrong', '', 'error'));
  expect(marks()).toEqual(['zq-invalid', 'true']);
  field.messaging.deactivate();
  expect(marks()).toEqual(['', undefined]);
  expect(field.messaging._isActive()).toBe(false);
});

it('does not count a message that the component holds back', () => {
  // Fatal, but hidden, so it is left out of the messages and of the severity. The 3 comes from the
  // warning alone, and the component is not invalid.
  const held = new ComponentMessage('Required', '', 'fatal', { display: ComponentMessage.DISPLAY.HIDDEN });
  const shown = new ComponentMessage('Low', '', 'warning', { display: ComponentMessage.DISPLAY.SHOWN });
  const validity = new ComponentValidity(false, [held, shown]);
  expect([validity._messages, validity._maxSeverity, validity._invalid]).toEqual([[shown], 3, false]);
  // A message created without a severity makes the component invalid.
  validity.update(false, [held, new Message('Wrong')]);
  expect(validity._invalid).toBe(true);
});

it('follows what the component has become by its first activation, and has no resources before', () => {
  const field = new TextField({ converterHint: ['placeholder', 'notewindow'] });
  // Before activation there is nothing to release, and the call must simply pass.
  field.messaging.releaseResources();
  // Set after messaging was created but before it is activated. The choice of strategies must heed
  // it, so it can't be made in the constructor.
  field._customPlaceholderSet = true;
  field.activate().messaging.releaseResources();
  expect(field.strategy(PLACEHOLDER)).toBeUndefined();
  expect(field.strategy(NOTEWINDOW).releaseResources).toHaveBeenCalledOnce();
});

it('keeps the ids that describe an element free of doubles and remains', () => {
  const field = new TextField().activate();
  const strategy = field.strategy(NONE);
  const container = document.createElement('div');
  // The stray spaces are deliberate: the list comes out with single ones.
  field.input.attr('aria-describedby', ' hint  other ');
  strategy.AddAriaDescribedByForInlineMessaging(container);
  // The second call must not add the id again. The container had no id, so the first call gave it
  // one.
  strategy.AddAriaDescribedByForInlineMessaging(container);
  expect(container.id).not.toBe('');
  expect(field.input.attr('aria-describedby')).toBe(`hint other ${container.id}`);
  strategy.RemoveAriaDescribedByForInlineMessaging(container);
  expect(field.input.attr('aria-describedby')).toBe('hint other');

  const element = field.root[0];
  strategy.AddDescribedByToElement(element, 'help');
  strategy.RemoveDescribedByFromElement(element, 'help');
  // When the last id goes, the attribute goes with it instead of staying behind empty.
  expect(element.hasAttribute('described-by')).toBe(false);
});
