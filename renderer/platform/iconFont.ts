/**
 * Brings the icons that saved records name by classes, such as "fa fa-minus-square-o", under their older names too. A
 * canvas draws them in the font "FontAwesome"; since it doesn't wait for fonts, name the characters that it will draw.
 */
export async function loadIconFont(characters = ''): Promise<void> {
  await Promise.all([
    import('@fortawesome/fontawesome-free/css/all.min.css'),
    import('@fortawesome/fontawesome-free/css/v4-shims.min.css'),
  ]);
  if (characters) await document.fonts.load('16px FontAwesome', characters);
}
