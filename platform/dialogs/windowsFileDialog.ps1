# Asks the question that FILE_QUESTION describes, and writes the chosen path or nothing.
# Plain ASCII, because Windows PowerShell reads a script without a byte order mark in the system's
# own code page.

$ErrorActionPreference = 'Stop'
Add-Type -AssemblyName System.Windows.Forms
$question = $env:FILE_QUESTION | ConvertFrom-Json
$folder = $question.folder
if (-not $folder) { $folder = [Environment]::GetFolderPath('MyDocuments') }

if ($question.choose -eq 'folder') {
  $dialog = New-Object System.Windows.Forms.FolderBrowserDialog
  $dialog.Description = $question.title
  $dialog.SelectedPath = $folder
} else {
  $kind = if ($question.choose -eq 'file') { 'OpenFileDialog' } else { 'SaveFileDialog' }
  $dialog = New-Object "System.Windows.Forms.$kind"
  $dialog.Title = $question.title
  $dialog.InitialDirectory = $folder
  $dialog.FileName = $question.name
  $filters = $question.filters | ForEach-Object {
    $patterns = ($_.extensions | ForEach-Object { "*.$_" }) -join ';'
    "$($_.name)|$patterns"
  }
  $dialog.Filter = $filters -join '|'
  if ($question.mustBeNew) { $dialog.OverwritePrompt = $false }
}

# Without a window of its own in front, the dialog would open behind the program.
$front = New-Object System.Windows.Forms.Form -Property @{ TopMost = $true }
if ($dialog.ShowDialog($front) -eq 'OK') {
  $path = if ($question.choose -eq 'folder') { $dialog.SelectedPath } else { $dialog.FileName }
  [Console]::OutputEncoding = New-Object System.Text.UTF8Encoding $false
  [Console]::Out.Write($path)
}
