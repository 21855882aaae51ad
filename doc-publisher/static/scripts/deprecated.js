// Lets readers choose what the pages show: elements or modules, and with or without what is deprecated.

const VISIBLE = {
  LI: 'list-item',
  TR: 'table-row',
  DT: 'block',
  DD: 'block',
  SECTION: 'block',
  DIV: 'block',
};

let isDeprecatedShown = false;
let isPlainOnly = false;

function topFunction() {
  window.scrollTo({ top: 0 });
}

/**
 * Takes the text 'true', not a boolean: for any other value, the boolean true included, the
 * modules are shown.
 */
function toggle_navigator(isForElements) {
  const show = (id, isShown) => {
    const element = document.getElementById(id);
    if (element) element.style.display = isShown ? 'list-item' : 'none';
  };
  show('nav_elements', isForElements === 'true');
  show('nav_non_elements', isForElements === 'true');
  show('nav_modules', isForElements !== 'true');
}

/**
 * Flips each element by its inline style and does not set a given state. An LI without one becomes
 * list-item, the next call makes it none; so calls must match the changes of a checkbox one to
 * one.
 */
function toggle_visibility(className) {
  for (const element of document.getElementsByClassName(className)) {
    const visible = VISIBLE[element.tagName] ?? 'inline';
    element.style.display = element.style.display === visible ? 'none' : visible;
  }
}

/**
 * Starts from the clean signature and lets each choice override the one before. With both flags
 * set, only pldoc-type stays visible.
 */
function hideOrShowCommon() {
  const show = (className, isShown) => {
    for (const element of document.getElementsByClassName(className)) {
      element.style.display = isShown ? 'inline' : 'none';
    }
  };
  show('dep-type', false);
  show('pldoc-type', false);
  show('clean-only', true);
  if (isDeprecatedShown) {
    show('clean-only', false);
    show('dep-type', true);
  }
  if (isPlainOnly) {
    show('clean-only', false);
    show('dep-type', false);
    show('pldoc-type', true);
  }
}

function htmlTableOfContents() {
  const toc = document.getElementById('toc');
  if (!toc) return;
  for (const [i, heading] of document.querySelectorAll('#main :is(h2, h3, h4, h5, h6)').entries()) {
    if (heading.classList.contains('notoc') || heading.closest('td, th')) continue;
    const anchor = document.createElement('a');
    // The index counts skipped headings too, so the numbers may have gaps, but no two anchors
    // share one.
    anchor.id = `toc${i}`;
    anchor.name = anchor.id;
    heading.before(anchor);
    const link = document.createElement('a');
    link.href = `#${anchor.id}`;
    link.textContent = heading.textContent;
    const entry = document.createElement('div');
    entry.className = heading.tagName.toLowerCase();
    entry.append(link);
    toc.append(entry);
  }
}

/** What somebody has chosen holds for the other pages as well. */
const choices = {
  get: (name) => sessionStorage.getItem(`docs-${name}`),
  set: (name, value) => sessionStorage.setItem(`docs-${name}`, value),
};

function followCheckbox(id, className, change) {
  const box = document.getElementById(id);
  if (!box) return;
  // The flag must change first, because hideOrShowCommon reads it.
  const apply = () => {
    change(box.checked);
    toggle_visibility(className);
    hideOrShowCommon();
  };
  // Session storage holds texts, so a ticked box comes back as 'true' and a missing entry as null.
  box.checked = choices.get(id) === 'true';
  // Setting checked in a script raises no change event, so a stored choice is applied by hand. For
  // an unticked box the flip would be one too many.
  if (box.checked) apply();
  box.addEventListener('change', () => {
    choices.set(id, box.checked);
    apply();
  });
}

function followToggle() {
  const buttons = [...document.querySelectorAll('input[name="toggle"]')];
  const chosen = choices.get('toggle');
  for (const button of buttons) {
    if (chosen) button.checked = button.value === chosen;
    button.addEventListener('change', () => {
      choices.set('toggle', button.value);
      toggle_navigator(String(button.value === 'Elements'));
    });
  }
  // Without a stored choice this compares null, and the elements are shown.
  toggle_navigator(String(chosen !== 'Modules'));
}

function showCurrentItem() {
  const { currentItem } = document.getElementById('nav')?.dataset ?? {};
  const find = () =>
    document.getElementById(currentItem) ??
    document.querySelector(`[data-module="${CSS.escape(currentItem)}"]`)?.closest('li');
  const item = currentItem && find();
  if (!item) return;
  item.querySelector('a')?.setAttribute('aria-current', 'page');
  // Only the panel may scroll: the page stands where its address leads. On a phone the panel opens later.
  const panel = document.getElementById('nav-panel');
  // Puts the item half a panel below the top: at offset 600 in a panel 400 high, it scrolls to
  // 400.
  const center = () => {
    panel.scrollTop = item.offsetTop - panel.clientHeight / 2;
  };
  panel.addEventListener('toggle', center);
  center();
}

// Beside the text there is room for the navigator, on a phone it opens above.
function placeNavigator() {
  const panel = document.getElementById('nav-panel');
  if (!panel) return;
  const wide = matchMedia('(min-width: 60rem)');
  const place = () => {
    panel.open = wide.matches;
  };
  wide.addEventListener('change', place);
  place();
}

window.addEventListener('DOMContentLoaded', () => {
  // Opens the panel on wide screens first, since showCurrentItem measures its height.
  placeNavigator();
  document.getElementById('jump-to-top-btn')?.addEventListener('click', topFunction);
  followToggle();
  // Sets the first state of the signatures even where no box is ticked.
  hideOrShowCommon();
  followCheckbox('deprecated', 'deprecated-hidden', (isShown) => {
    isDeprecatedShown = isShown;
  });
  followCheckbox('plonly', 'pldeprecated-hidden', (isPlain) => {
    isPlainOnly = isPlain;
  });
  htmlTableOfContents();
  // Comes last, since the toggles above change which lists are shown and so where the item lies.
  showCurrentItem();
});
