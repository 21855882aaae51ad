/** What the element layer reads of a component's metadata. Components carry it as JSON. */
export interface ComponentMetadata {
  properties?: PropertiesMetadata;
  /** By event type. */
  events?: Record<string, EventMetadata>;
  methods?: Record<string, MethodMetadata>;
  /** By slot name; the default slot has the empty name. */
  slots?: Record<string, SlotMetadata>;
  extension?: MetadataExtension;
}

export type PropertiesMetadata = Record<string, PropertyMetadata>;

export interface PropertyMetadata {
  /** One type, such as "string" or "Array<number>", or several separated by "|". */
  type?: string;
  /** The texts that a text value may have. */
  enumValues?: string[];
  readOnly?: boolean;
  /** The component writes changes of the property back to the application. */
  writeback?: boolean;
  /** The default value. */
  value?: unknown;
  /** Sub-properties, addressed by dotted paths. */
  properties?: PropertiesMetadata;
  extension?: PropertyExtension;
  binding?: PropertyBinding;
  /** Set on the entries that the element layer adds: the listener properties of events. */
  _derived?: boolean;
  _eventListener?: boolean;
}

export interface PropertyExtension {
  /** The property lives on the inner element, as an attribute. */
  _COPY_TO_INNER_ELEM?: boolean;
  /** Such a property is read from the inner element's attribute, not from its DOM property. */
  _ATTRIBUTE_ONLY?: boolean;
}

/** Values that elements hand down to their descendants through the binding layers. */
export interface PropertyBinding {
  /** The property takes the value that the nearest ancestor provides under this name. */
  consume?: { name: string };
  /** The property's value is offered to descendants under each name, mapped where `transform` has it. */
  provide?: { name: string; default?: unknown; transform?: Record<string, unknown> }[];
}

export interface EventMetadata {
  bubbles?: boolean;
  cancelable?: boolean;
}

export interface MethodMetadata {
  /** The component's method behind the element's method, where its name differs. */
  internalName?: string;
}

export interface SlotMetadata {
  /** Each element in the slot has a busy context of its own. */
  implicitBusyContext?: boolean;
  /** A template slot. The type of this tells what the template is given: `{ data: {} as ItemContext }`. */
  data?: object;
}

/** The class behind a definitional element. */
export type ImplementationClass = new (context: never) => object;

/** The toolkit's own settings of an element. */
export interface MetadataExtension {
  /** The widget that backs the element. */
  _WIDGET_NAME?: string;
  /** The tag of the inner element that the widget is created on. */
  _INNER_ELEM?: string;
  /** Global attributes that move to the inner element. */
  _GLOBAL_TRANSFER_ATTRS?: string[];
  /** Attributes whose changes reach the widget as they are. */
  _WATCHED_ATTRS?: string[];
  /** The widget's names for the element's properties. */
  _ALIASED_PROPS?: Record<string, string>;
  /** The implementation class of a definitional element. */
  _CONSTRUCTOR?: ImplementationClass;
  /** The subtree counts as hidden until the component exists. */
  _CONTROLS_SUBTREE_HIDDEN?: boolean;
  /** The widget has its content in a part of its own, where children belong that the page adds later. */
  _TAKES_IN_CHILDREN?: boolean;
  /**
   * The widget keeps what its slots held first, so bindings on the element don't fill it: the text of one record would
   * stand beside the commands of another.
   */
  _KEEPS_SLOTS?: boolean;
  /** The child elements that creation waits for: "none", "nearestCustomElement", or else direct children. */
  _TRACK_CHILDREN?: string;
  /** Global properties that a virtual-DOM component takes as props. */
  _OBSERVED_GLOBAL_PROPS?: string[];
  /** Property paths whose changes a virtual-DOM component reports. */
  _WRITEBACK_PROPS?: string[];
  _READ_ONLY_PROPS?: string[];
  /** The prop of a virtual-DOM component that collects all slots without metadata of their own. */
  _DYNAMIC_SLOT?: { prop: string; isTemplate?: boolean };
}
