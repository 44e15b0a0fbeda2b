/** Turns a glob pattern into an expression for whole paths with "/" separators; matching is case-sensitive. */
export function globToRegExp(pattern: string): RegExp {
  const segments = pattern.split('/');
  const source = segments.map((segment, index) => {
    const separator = index > 0 && segments[index - 1] !== '**' ? '/' : '';
    if (segment !== '**') return separator + compileSegment(segment);
    return separator + (index === segments.length - 1 ? '.+' : '(?:[^/]+/)*');
  });
  return new RegExp(`^${source.join('')}$`, 's');
}

export function compileSegment(segment: string): string {
  let source = '';
  for (let at = 0; at < segment.length; at += 1) {
    const character = segment[at] as string;
    const end = character === '{' ? segment.indexOf('}', at) : -1;
    const alternatives = end > 0 ? segment.slice(at + 1, end).split(',') : [];
    if (alternatives.length > 1 && alternatives.every(Boolean)) {
      source += `(?:${alternatives.map(compileSegment).join('|')})`;
      at = end;
    } else if (character === '*' && segment[at + 1] === '*') {
      source += '.*';
      at += 1;
    } else if (character === '*') source += '[^/]*';
    else if (character === '?') source += '[^/]';
    else source += character.replace(/[.*+?^${}()|[\]\\/]/, '\\$&');
  }
  return source;
}
