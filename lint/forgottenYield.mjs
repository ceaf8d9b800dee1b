// Finds effects that never run: those that stand alone as a statement, and those returned to a caller that expects no
// effect. Only the type checker can tell them from plain function calls.
import { relative } from 'node:path';
import { TypeId } from 'effect/Effect';
import * as Ast from 'typescript/ast';
import { API } from 'typescript/sync';

const api = new API();
const [{ program, checker }] = api.createSnapshot({ openProjects: ['tsconfig.web.json'] }).getProjects();

const isAssignment = (node) => Ast.isBinaryExpression(node) && Ast.isAssignmentOperator(node.operatorToken.kind);
const isUsed = (node) => Ast.isYieldExpression(node) || Ast.isAwaitExpression(node) || isAssignment(node);
const isEffect = (type) => (type.getTypes?.() ?? [type]).some((one) => one.getProperty(TypeId));
const returned = (type) =>
  type
    ?.getNonNullableType()
    .getCallSignatures()
    .map((one) => one.getReturnType()) ?? [];
const isReturnedInVain = (type, node) => {
  if (!returned(type).some(isEffect)) return false;
  const expected = returned(checker.getContextualType(node));
  return expected.length > 0 && !expected.some(isEffect);
};

for (const name of program.getRootFileNames()) {
  const file = program.getSourceFile(name);
  const [alone, given] = [[], []];
  const visit = (node) => {
    if (Ast.isExpressionStatement(node) && !isUsed(node.expression)) alone.push(node.expression);
    if (Ast.isArrowFunction(node) || (Ast.isJsxExpression(node.parent) && Ast.isExpression(node))) given.push(node);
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
  report(alone, isEffect, 'Put `yield*` before it, or return it.');
  report(given, isReturnedInVain, 'Give it to a view of `src/ui/native/`, or to `session.run`.');
}
api.close();
