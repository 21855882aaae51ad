/*
 * Renders the text field and drop-down that the single and the multiple select share. The caller
 * owns the `select` handle, the input ref and the chosen value; the frame wires them to the DOM
 * and holds no state of its own. Keys in the input go to the handle, which changes the current
 * item and search text, and the next render shows these in the input and the list. Clicks on items
 * go to the caller's `onItemAction` instead.
 */
import type { ComponentChildren, JSX, RefObject } from 'preact';
import { useLayoutEffect } from 'preact/hooks';
import { afterMousePress, isMousePressed } from 'zqs/zqmousepress';
import { getInputClasses, TextFieldFrame } from '../fields/text-field-frame';
import type { TextFieldProps, TextFieldState } from '../fields/use-text-field';
import { Floating } from '../floating/floating';
import type { ListProps } from '../lists/list';
import { classNames } from '../style/class-names';
import { DefaultList } from './default-list';
import { DropdownArrow, DropdownList, DropdownUserAssistance, EmptyResults } from './dropdown-parts';
import css from './selects.module.css';
import type { SelectData, SelectHandle } from './use-select';

interface SelectFrameProps<K, D> {
  props: TextFieldProps & SelectData<K, D>;
  state: TextFieldState;
  select: SelectHandle<K, D>;
  inputRef: RefObject<HTMLInputElement>;
  /** The text of what is chosen. */
  displayValue: string;
  /** Stands before the arrow. */
  end?: ComponentChildren;
  selectionMode: ListProps<K, D>['selectionMode'];
  selectedKeys?: Set<K>;
  onItemAction: ListProps<K, D>['onItemAction'];
  onKeyDown?(event: KeyboardEvent): void;
}

const OFFSET = { mainAxis: 4, crossAxis: 0 };

/** A text field with a list that drops down from it. */
export function SelectFrame<K, D>(frame: SelectFrameProps<K, D>) {
  const { props, state, select, inputRef, displayValue } = frame;
  const { isDisabled } = state.field;
  useLayoutEffect(() => {
    // Read here and not in `selectText`, which runs later, when the press may be over.
    const isPressed = isMousePressed();
    // No key announces what comes from a phone's keyboard, by voice or from the clipboard.
    const selectText = () => {
      const input = inputRef.current;
      // What the press itself has marked may be meant to be copied.
      const isMarked = isPressed && input?.selectionStart !== input?.selectionEnd;
      // After a drag that marks characters 2 to 5, start and end differ and the marking stays.
      // After a plain click both are 3, say, and the whole text gets selected. While a search text
      // is set, `select.selectText` does nothing, so typing isn't disturbed.
      if (document.activeElement === input && !isMarked) select.selectText();
    };
    // A list that moves its row by the choice first gives the focus back.
    queueMicrotask(() => afterMousePress(selectText));
  }, [state.field.isFocused, select.searchText, select.inputCount, displayValue]);
  const toggle = () => {
    inputRef.current?.focus();
    if (select.isOpen) select.close();
    else select.open();
  };
  const handlers = {
    onFocusOut: select.onFocusOut,
    // The caller comes first and hears keys from all of the wrapper, such as Tab on what `end`
    // holds. The handle gets just those of the input, or Enter on a button in there would choose
    // an item.
    onKeyDown: (event: KeyboardEvent) => {
      frame.onKeyDown?.(event);
      if (event.target === inputRef.current) select.onKeyDown(event);
    },
  };
  return (
    <div ref={select.fieldRef} {...handlers}>
      <TextFieldFrame
        props={props}
        state={state}
        readonlyText={displayValue}
        end={
          <>
            {frame.end}
            <DropdownArrow isDisabled={isDisabled} isOpen={select.isOpen} onClick={toggle} />
          </>
        }
      >
        <input
          {...state.inputProps}
          {...(select.comboboxProps as JSX.HTMLAttributes<HTMLInputElement>)}
          ref={inputRef}
          class={getInputClasses(state)}
          value={select.searchText ?? displayValue}
        />
      </TextFieldFrame>
      {select.isOpen && !state.field.isReadonly && <SelectDropdown {...frame} />}
    </div>
  );
}

/** The field keeps the focus, so the list hears of no press; clicks choose. */
const LEAVE_FOCUS = {
  // Links keep their normal press, so the help link below the list works. The page's own capturing
  // listener for outside presses runs before this one and still hears the event.
  onMouseDownCapture(event: MouseEvent) {
    if ((event.target as Element).tagName === 'A') return;
    event.preventDefault();
    event.stopPropagation();
  },
};

function SelectDropdown<K, D>(frame: SelectFrameProps<K, D>) {
  const { props, select, state } = frame;
  const { shownData } = select;
  // The field's element is there by now: `isOpen` starts as false, so the wrapper has been mounted
  // before the panel first renders. The container gives the panel its anchor and its width.
  const field = select.fieldRef.current!.querySelector<HTMLElement>('.zq-text-field-container')!;
  // Null data gives undefined here, not 0, so choices that nobody knows yet show as a loading list
  // and not as "no matches".
  const isEmpty = shownData?.totalSize === 0;
  useLayoutEffect(() => {
    // Tab goes on from the field, and must not get here.
    const list = document.getElementById(select.listId);
    // An empty result unmounts the list, and the next match mounts a new element, which needs this
    // again. Hence the dependency on `isEmpty`.
    if (list) list.tabIndex = -1;
  }, [isEmpty]);
  return (
    <Floating
      ref={select.panelRef}
      anchorRef={{ current: field }}
      placement="bottom-start"
      offsetValue={OFFSET}
      class={classNames(['zq-floating', css.panel])}
    >
      <div {...LEAVE_FOCUS} class={css.panel} style={{ width: field.offsetWidth }}>
        {isEmpty ? (
          <EmptyResults />
        ) : (
          <DropdownList isLoading={shownData === null}>
            <DefaultList
              id={select.listId}
              accessibleSummary={props.label ?? props.accessibleLabel}
              data={shownData}
              itemText={props.itemText}
              searchText={select.searchText}
              selectionMode={frame.selectionMode}
              selectedKeys={frame.selectedKeys}
              currentKey={select.currentKey ?? null}
              onCurrentKeyChange={select.onCurrentKeyChange}
              currentItemVariant="highlight"
              onItemAction={frame.onItemAction}
              onLoadRange={props.onLoadRange}
            />
          </DropdownList>
        )}
        <DropdownUserAssistance
          assistiveText={props.assistiveText}
          fieldLabel={props.label}
          helpSourceLink={props.helpSourceLink}
          helpSourceText={props.helpSourceText}
          messages={props.messages}
          userAssistanceDensity={state.userAssistanceDensity === 'efficient' ? 'reflow' : undefined}
        />
      </div>
    </Floating>
  );
}
