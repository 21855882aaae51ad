import { CSSStyle, JsonUtils } from 'zqs/zqlumo-toolkit';
import type {
  DiagramLinkDefaults,
  DiagramLinkRecord,
  DiagramNodeDefaults,
  DiagramNodeRecord,
  DiagramObjectRecord,
  DiagramOptions,
} from '../diagram-options';

type Record = object & { [name: string]: unknown };

/** The fields of an older node that count without a function that says more of it. */
const NODE_FIELDS = ['id', 'label', 'selectable', 'shortDesc', 'categories', 'nodes'];
const LINK_FIELDS = ['id', 'startNode', 'endNode', 'label', 'selectable', 'shortDesc', 'categories'];

const SHARED = { _itemData: true, id: true, nodes: true, _links: true } as const;

function convert(source: object, names: string[]): Record {
  const values = source as Record;
  return { ...Object.fromEntries(names.map((name) => [name, values[name]])), _itemData: source };
}

/** What a record says. As a server sends it, it may have null for what is unknown, and a number as its label. */
function takeSaid(record: object): Record {
  const said: Record = Object.fromEntries(Object.entries(record).filter(([, value]) => value != null));
  return 'label' in said ? { ...said, label: String(said.label) } : said;
}

/** The record of one level over those of another. Such without a template are marked as not to be copied. */
function layOver<T extends object>(record: object, defaults: object): T {
  return JsonUtils.merge({ ...takeSaid(record), _lumoNoClone: undefined }, defaults, SHARED) as T;
}

/** Puts a style into the form in which its properties can be read, whatever the application has given. */
function prepareNodeStyle(record: Record): Record {
  const prepared = { ...record };
  for (const name of ['backgroundStyle', 'containerStyle']) {
    if (prepared[name]) prepared[name] = new CSSStyle(prepared[name] as string);
  }
  return prepared;
}

/** Makes the records that nodes and links are drawn from: what the application says of each, over the defaults. */
export const LumoDiagramStyleUtils = {
  getNodeDefaultStyles({ styleDefaults }: DiagramOptions): DiagramNodeDefaults {
    const { icon, ...defaults } = styleDefaults.nodeDefaults;
    return {
      ...(prepareNodeStyle(defaults) as unknown as DiagramNodeDefaults),
      icon: { shape: 'circle', ...icon },
      _hasOwnIcon: Boolean(icon.shape || icon.source),
    };
  },

  /** @param isProvided whether the record comes from a data provider, and so says all by itself */
  getNodeStyles(
    { nodeProperties }: DiagramOptions,
    node: DiagramNodeRecord,
    defaults: DiagramNodeDefaults,
    isProvided: boolean,
  ): DiagramNodeRecord & DiagramNodeDefaults {
    let own = node;
    if (!isProvided) {
      const converted = convert(node, NODE_FIELDS);
      const more = nodeProperties?.(node);
      own = more ? layOver(converted, prepareNodeStyle(more as Record)) : converted;
    }
    return layOver(own.icon ? { ...own, icon: takeSaid(own.icon), _hasOwnIcon: true } : own, defaults);
  },

  getLinkDefaultStyles({ styleDefaults }: DiagramOptions, isPromoted: boolean): DiagramLinkDefaults {
    const { linkDefaults, promotedLink } = styleDefaults;
    return isPromoted ? JsonUtils.merge(promotedLink, linkDefaults) : linkDefaults;
  },

  getLinkStyles(
    { linkProperties }: DiagramOptions,
    link: DiagramLinkRecord,
    defaults: DiagramLinkDefaults,
    isProvided: boolean,
  ): DiagramLinkRecord & DiagramLinkDefaults {
    if (isProvided) return layOver(link, defaults);
    const converted = LumoDiagramStyleUtils.ConvertLinkData(link);
    const more = linkProperties?.(link);
    return layOver(more ? layOver(converted, more) : converted, defaults);
  },

  /**
   * Those that the merged record of a node or a link has, without making that.
   * @param describe the function of the page that says more of older records
   */
  getCategories<R extends DiagramObjectRecord>(
    record: R,
    describe: ((record: R) => DiagramObjectRecord | null) | null | undefined,
    defaults: DiagramObjectRecord,
  ): readonly string[] {
    return record.categories ?? describe?.(record)?.categories ?? defaults.categories ?? [];
  },

  ConvertLinkData: (link: object): DiagramLinkRecord => convert(link, LINK_FIELDS),
};
