// Reports effects that never run. A function call that returns an `Effect` does nothing until the effect is run, so a
// missing `yield*` is easy to overlook. An effect returned by a callback is also lost if the caller does not expect an
// effect. Only the type checker can tell such calls from ordinary ones.
import { relative } from 'node:path';
import { TypeId } from 'effect/Effect';
import * as Ast from 'typescript/ast';
import { API } from 'typescript/sync';

const api = new API();
const [{ program, checker }] = api.createSnapshot({ openProjects: ['tsconfig.web.json'] }).getProjects();

const isAssignment = (node) => Ast.isBinaryExpression(node) && Ast.isAssignmentOperator(node.operatorToken.kind);
const isResultUsed = (node) => Ast.isYieldExpression(node) || Ast.isAwaitExpression(node) || isAssignment(node);
const isEffect = (type) => (type.getTypes?.() ?? [type]).some((one) => one.getProperty(TypeId));
const returnTypesOf = (type) =>
  type
    ?.getNonNullableType()
    .getCallSignatures()
    .map((one) => one.getReturnType()) ?? [];
const returnsUnexpectedEffect = (type, node) => {
  if (!returnTypesOf(type).some(isEffect)) return false;
  const expected = returnTypesOf(checker.getContextualType(node));
  return expected.length > 0 && !expected.some(isEffect);
};

for (const name of program.getRootFileNames()) {
  const file = program.getSourceFile(name);
  const [statements, callbacks] = [[], []];
  const visit = (node) => {
    if (Ast.isExpressionStatement(node) && !isResultUsed(node.expression)) statements.push(node.expression);
    if (Ast.isArrowFunction(node) || (Ast.isJsxExpression(node.parent) && Ast.isExpression(node))) callbacks.push(node);
    node.forEachChild(visit);
  };
  file.forEachChild(visit);
  const report = (nodes, isLost, remedy) => {
    for (const [index, type] of checker.getTypeAtLocation(nodes).entries()) {
      if (!isLost(type, nodes[index])) continue;
      const { line, character } = file.getLineAndCharacterOfPosition(nodes[index].getStart(file));
      console.error(`${relative('.', name)}:${line + 1}:${character + 1} This effect never runs. ${remedy}`);
      process.exitCode = 1;
    }
  };
  report(statements, isEffect, 'Put `yield*` before it, or return it.');
  report(callbacks, returnsUnexpectedEffect, 'Pass it to a view of `src/ui/native/`, or to `session.run`.');
}
api.close();
