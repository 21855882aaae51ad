/*
 * Gathers what stands on one page and sorts it into the sections that show it. findPageMembers
 * asks the store for the doclet's members kind by kind, drops what is hidden, orders members and
 * functions by their paths and hands them to sortIntoCategories, which files them by the flags
 * that getCategory reads. hasStyles and getTopics work on the sorted lists, so these must exist
 * before the topics of a page can be told.
 */
import type { Doclet } from '../component-compiler/output/doclet';
import { isStylingOrOverview } from './page-kinds';
import { byText } from './sorting';
import type { DocletStore } from './store';

/** Names that the global page tells of. Whatever else has no owner is an accident. */
const GLOBAL_NAMES = new Set(['ajax', 'sync', 'version', 'revision']);

type Category =
  | 'contextObjects'
  | 'bindingOnly'
  | 'fragments'
  | 'defaultSlots'
  | 'slots'
  | 'styleClasses'
  | 'styleSets'
  | 'styleTemplates'
  | 'styleVariableSets'
  | 'decorators'
  | 'public';

/** What a page shows of its doclet's members, by the section that they stand in. */
export type Members = Record<Category, Doclet[]>;

/**
 * The order of the tests decides, since the first flag that fits wins: a member with both zqslot
 * and isstyleclass lands in slots. One with a zqsubid is a context object or doesn't show at all,
 * and one with an access value and none of the flags is left out.
 */
function getCategory(member: Doclet): Category | undefined {
  if (member.zqsubid) return member.zqnodecontext ? 'contextObjects' : undefined;
  if (member.zqnodecontext) return 'contextObjects';
  if (member.zqbindingonly) return 'bindingOnly';
  if (member.zqfragment) return 'fragments';
  if (member.zqchild) return 'defaultSlots';
  if (member.zqslot) return 'slots';
  if (member.isstyleclass) return 'styleClasses';
  if (member.isstyleset) return 'styleSets';
  if (member.isstyletemplate) return 'styleTemplates';
  if (member.isstylevariableset) return 'styleVariableSets';
  if (member.zqdecorator) return 'decorators';
  return member.access ? undefined : 'public';
}

function sortIntoCategories(members: readonly Doclet[]): Members {
  const sorted: Members = {
    contextObjects: [],
    bindingOnly: [],
    fragments: [],
    defaultSlots: [],
    slots: [],
    styleClasses: [],
    styleSets: [],
    styleTemplates: [],
    styleVariableSets: [],
    decorators: [],
    public: [],
  };
  for (const member of members) {
    const category = getCategory(member);
    if (category) sorted[category].push(member);
  }
  return sorted;
}

/** The path of a member without brackets, by which every nested property follows its parent. */
export function getSortPath({ id }: Doclet): string {
  return id.replaceAll('[]', '');
}

export interface PageMembers {
  members: Members;
  functions: Members;
  typedefs: Doclet[];
  events: Doclet[];
}

/** All that stands on the page of a class, element, interface or namespace, or on the page of what has no owner. */
export function findPageMembers(store: DocletStore, doclet: Doclet): PageMembers {
  const isGlobal = doclet.kind === 'globalobj';
  const find = (...kinds: Doclet['kind'][]) => {
    // Global things have no owner, so the store is asked for undefined and the names are then
    // checked against the list above.
    const found = store.getMembers(isGlobal ? undefined : doclet.longname, ...kinds);
    return isGlobal ? found.filter(({ name }) => GLOBAL_NAMES.has(name)) : found;
  };
  // The null character sorts before any other, so nested entries follow their parent at once: "a",
  // "a.b", "a-b". With the dot itself "a-b" would come between the two, as the hyphen has the
  // lower code. The sort works in place on the new array that withoutHidden returns, so the list
  // that was found keeps its order.
  const findSorted = (kind: Doclet['kind']) =>
    sortIntoCategories(
      withoutHidden(find(kind)).sort(byText((member) => getSortPath(member).replaceAll('.', '\0'))),
    );
  return {
    members: findSorted('member'),
    functions: findSorted('function'),
    typedefs: find('typedef').filter(({ access, zqhidden }) => !access && !zqhidden),
    events: find('event').filter(({ zqhidden }) => !zqhidden),
  };
}

/** What belongs to something hidden is hidden as well. */
function withoutHidden(members: readonly Doclet[]): Doclet[] {
  const hidden = members.filter(({ zqhidden }) => zqhidden).map(getSortPath);
  // The dot after the owner keeps siblings apart: a hidden "item" takes "item.label" with it, but
  // "items" stays.
  const isHidden = (path: string) => hidden.some((owner) => path === owner || path.startsWith(`${owner}.`));
  return hidden.length > 0 ? members.filter((member) => !isHidden(getSortPath(member))) : [...members];
}

export function hasStyles({ styleClasses, styleSets, styleTemplates, styleVariableSets }: Members): boolean {
  return [styleClasses, styleSets, styleTemplates, styleVariableSets].some((list) => list.length > 0);
}

const SECTIONS = [
  { text: 'Touch Section', id: 'touch-section', fragments: ['touchDoc'] },
  { text: 'Keyboard Section', id: 'keyboard-section', fragments: ['keyboardDoc'] },
  {
    text: 'Accessibility Section',
    id: 'a11y-section',
    fragments: ['a11yKeyboard', 'a11y', 'buttonsetCommon', 'comboboxCommon', 'selectCommon'],
  },
  { text: 'Migration Section', id: 'migration-section', fragments: [] },
];

/** The topics that an element's description has sections for. */
export function getTopics(doclet: Doclet, members: Members): { text: string; id: string }[] {
  const description = doclet.classdesc || doclet.description || '';
  const names = new Set(members.fragments.map(({ name }) => name));
  // The id counts with its quotes, as in an attribute, so a bare mention in the prose opens no
  // section. One of the fragments among the members is enough as well; the migration section lists
  // none and depends on the description.
  const topics = SECTIONS.filter(
    ({ id, fragments }) =>
      description.indexOf(`"${id}"`) > 0 || fragments.some((fragment) => names.has(fragment)),
  );
  const styling = { text: 'Styling Section', id: 'styling-section' };
  return hasStyles(members) && !isStylingOrOverview(doclet) ? [...topics, styling] : topics;
}
