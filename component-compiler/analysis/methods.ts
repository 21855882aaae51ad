/*
 * Finds the methods that a component's class offers on its element and turns each into a metadata
 * record. Symbols from findElementMethods are meant for describeMethod, which relies on their
 * being methods with a call signature. Names and types come from the checker, while texts and
 * further notes come from comments and annotations through the shared MemberReader.
 */
import * as is from 'typescript/ast/is';
import type { Type, Symbol as TypeSymbol } from 'typescript/sync';
import { TransformerError } from '../reports';
import { getDeclaration, getTypeNode, readParameterFacts } from './declared-types';
import type { MemberReader } from './member-reader';
import type { MethodRecord, ParameterRecord } from './metadata-records';
import { describeType } from './type-texts';

/** What every component of the virtual-DOM library has or may have. */
const LIFE_CYCLE = new Set([
  'render',
  'setState',
  'forceUpdate',
  'getChildContext',
  'getSnapshotBeforeUpdate',
  'shouldComponentUpdate',
  'componentWillMount',
  'componentDidMount',
  'componentWillReceiveProps',
  'componentWillUpdate',
  'componentDidUpdate',
  'componentWillUnmount',
  'componentDidCatch',
]);

/** The methods of a component class that are for its element: the public ones that every component hasn't anyway. */
export function findElementMethods(classType: Type): TypeSymbol[] {
  // Functions kept in fields, such as `open = () => {}`, are property declarations and so are left
  // out here.
  return classType.getProperties().filter((symbol) => {
    const declaration = getDeclaration(symbol);
    if (!declaration || !is.isMethodDeclaration(declaration)) return false;
    const isHidden = declaration.modifiers?.some((modifier) =>
      /^(private|protected)$/.test(modifier.getText()),
    );
    // A name that begins with "_" or "#" counts as hidden even without a modifier.
    return !isHidden && !/^[_#]/.test(symbol.name) && !LIFE_CYCLE.has(symbol.name);
  });
}

function readParameter(symbol: TypeSymbol, reader: MemberReader, described: unknown): ParameterRecord {
  // The annotation may describe parameters in a list of its own, matched by name and not by
  // position. Anything but an array is passed over.
  const notes = Array.isArray(described) ? described.find((entry) => entry?.name === symbol.name) : undefined;
  const comment = symbol.getDocumentationComment(reader.checker);
  const { name, optional } = readParameterFacts(symbol);
  // Later spreads win: a note's description replaces that of the comment, but name and type come
  // from the declaration whatever the note says.
  return {
    ...(comment && { description: comment }),
    ...notes,
    name,
    ...(optional && { optional }),
    ...describeType(reader.checker.getTypeOfSymbol(symbol), getTypeNode(symbol), reader.checker),
  };
}

export function describeMethod(symbol: TypeSymbol, reader: MemberReader): MethodRecord {
  const { annotations, description, docComment } = reader.readFacts(symbol);
  const { params, internalName, ...others } = annotations;
  if (internalName !== undefined) {
    const message = "'@zqmetadata internalName' annotations are ignored, and should be removed.";
    const node = getDeclaration(symbol);
    TransformerError.reportException('IGNORED_ZQMETADATA_INTERNALNAME', reader.componentName, message, node);
  }
  // An optional method has `undefined` in its type, and such a union has no call signatures until
  // that is taken out.
  const method = reader.checker.getNonNullableType(reader.checker.getTypeOfSymbol(symbol));
  // Of an overloaded method, the first signature alone is described.
  const [signature] = method.getCallSignatures();
  const parameters = signature.getParameters().map((parameter) => readParameter(parameter, reader, params));
  return {
    ...others,
    ...(description && { description }),
    ...(parameters.length > 0 && { params: parameters }),
    return: describeType(signature.getReturnType(), undefined, reader.checker).type,
    docComment,
  };
}
